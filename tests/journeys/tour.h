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
ScreenContents ReadScreen();  // also reads the lobby pages to the left and right of the current one
std::vector<std::string> Differences(const ScreenContents& before, const ScreenContents& after);

// ---- navigation in the lobby ----

void OpenLobbyPage(int page);  // `page` is a PanelHolder::Page
void OpenCardPopup(int card_id);
void OpenBagPopup();                         // for the card pack in the player's first slot
void OpenOfferPopup(ShopProductGrop group);  // for the first offer of this group in the shop

struct Page {
  const char* name;
  void (*open)();  // opens the page from the lobby's home page
};
const std::vector<Page>& Pages();
// Opens all pages one after the other, starting from the home page, and returns everything that they show.
ScreenContents VisitPages(Player& player);

}  // namespace tests
