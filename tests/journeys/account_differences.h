#pragma once
#include <set>
#include <string>

namespace backend {
struct Account;
}

namespace tests {

// Compares the account as the client shows it with the account that the server has saved, and describes each
// difference.
std::set<std::string> Differences(const backend::Account& account);

}  // namespace tests
