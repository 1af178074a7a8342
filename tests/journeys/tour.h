#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "tables/shop_tables.h"

namespace tests {

class Player;

// The texts and pictures on the screen, by the path of the object that shows them.
using ScreenContents = std::map<std::string, std::multiset<std::string>>;
ScreenContents ReadScreen();
std::vector<std::string> Differences(const ScreenContents& before, const ScreenContents& after);

// ---- navigation in the lobby ----

void OpenLobbyPage(int page);  // `page` is a PanelHolder::Page
void OpenCardPopup(int card_id);
void OpenBagPopup();                         // for the player's first bag
void OpenOfferPopup(ShopProductGrop group);  // for the first offer of this group in the shop

// A page of the lobby, and a function that opens it from the home page.
struct Page {
  const char* name;
  void (*open)();
};
const std::vector<Page>& Pages();
// Opens all pages one after the other, starting from the home page, and returns everything that they show.
ScreenContents VisitPages(Player& player);

}  // namespace tests
