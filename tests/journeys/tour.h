#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "tables/shop_tables.h"

namespace tests {

class Player;

// Texts and pictures, by their place.
using Sight = std::map<std::string, std::multiset<std::string>>;
Sight Look();  // at what is on the screen
// ---- ways through the lobby ----

void Turn(int page);  // of PanelHolder
// Windows that open from a page.
void ShowCard(int id);
void ShowBag();  // the first
void ShowOffer(ShopProductGrop group);

// A page of the lobby, and how to get there from home.
struct Page {
  const char* name;
  void (*open)();
};
const std::vector<Page>& Pages();
// What somebody at home sees who goes through them.
Sight Tour(Player& player);
std::vector<std::string> Differences(const Sight& before, const Sight& now);

}  // namespace tests
