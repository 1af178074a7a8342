#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "tables/shop_tables.h"

namespace tests {

class Player;

// The texts and pictures that a test has read from the screen. The key is the path of the object that shows them. Some
// tests also add values of the account, with the value's name as the key.
using Snapshot = std::map<std::string, std::multiset<std::string>>;
Snapshot ReadScreen();  // also reads the lobby pages that are scrolled out of view
std::vector<std::string> Differences(const Snapshot& before, const Snapshot& after);

// ---- navigation in the lobby ----

void OpenLobbyPage(int page);  // `page` is a PanelHolder::Page
void OpenCardPopup(int card_id);
void OpenCardPackPopup();                    // for the card pack in the player's first slot
void OpenOfferPopup(ShopProductGrop group);  // for the first offer of this group in the shop

struct Page {
  const char* name;
  // Opens the page from the lobby. The emoticons, the avatars and the deck are tabs of one lobby page. For these, only
  // selects the tab, without scrolling to the lobby page. ReadScreen also reads pages that are out of view.
  void (*open)();
};
const std::vector<Page>& Pages();
// Opens all pages one after the other, the home page first, and returns everything that they show.
Snapshot VisitPages(Player& player);

}  // namespace tests
