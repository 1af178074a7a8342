#pragma once
#include <set>
#include <string>

namespace backend {
struct Account;
}

namespace tests {

// Compares the server's `account` with what the client knows of it, and describes each difference.
std::set<std::string> Differences(const backend::Account& account);

}  // namespace tests
