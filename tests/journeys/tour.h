#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

namespace tests {

class Player;

// Texts and pictures, by their place.
using Sight = std::map<std::string, std::multiset<std::string>>;
Sight Look();  // at what is on the screen
// What somebody at home sees who goes through the pages of the lobby.
Sight Tour(Player& player);
std::vector<std::string> Differences(const Sight& before, const Sight& now);

}  // namespace tests
