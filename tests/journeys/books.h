#pragma once
#include <set>
#include <string>

namespace backend {
struct Account;
}

namespace tests {

// What the client believes the player has, where the server's books say otherwise.
std::set<std::string> Differences(const backend::Account& account);

}  // namespace tests
