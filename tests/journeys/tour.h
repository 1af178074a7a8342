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
ScreenContents ReadScreen();  // also reads the lobby pages that are scrolled out of view
std::vector<std::string> Differences(const ScreenContents& before, const ScreenContents& after);

// ---- navigation in the lobby ----

void OpenLobbyPage(int page);  // `page` is a PanelHolder::Page
void OpenCardPopup(int card_id);
void OpenCardPackPopup();                    // for the card pack in the player's first slot
void OpenOfferPopup(ShopProductGrop group);  // for the first offer of this group in the shop

struct Page {
  const char* name;
  // Opens the page from the lobby. For the emoticons, the avatars and the deck, which are tabs of one lobby page, only
  // selects the tab. OpenLobbyPage(PanelHolder::Deck) shows the selected tab.
  void (*open)();
};
const std::vector<Page>& Pages();
// Opens all pages one after the other, the home page first, and returns everything that they show.
ScreenContents VisitPages(Player& player);

}  // namespace tests
