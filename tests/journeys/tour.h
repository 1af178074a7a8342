#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "tables/shop_tables.h"

namespace tests {

class Player;

// Texts and pictures, by the path of their object.
using Sight = std::map<std::string, std::multiset<std::string>>;
Sight Look();  // What the screen shows.
// ---- ways through the lobby ----

void Turn(int page);  // `page` is a PanelHolder::Page.
// These open a popup of a page.
void ShowCard(int id);
void ShowBag();  // The first bag.
void ShowOffer(ShopProductGrop group);

// A page of the lobby, and how to get there from home.
struct Page {
  const char* name;
  void (*open)();
};
const std::vector<Page>& Pages();
// Opens the pages one after the other from the home page, and returns all that they show.
Sight Tour(Player& player);
std::vector<std::string> Differences(const Sight& before, const Sight& now);

}  // namespace tests
