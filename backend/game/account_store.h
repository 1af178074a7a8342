#pragma once
#include <map>
#include <set>

#include "backend/game/account.h"

namespace backend {

// All accounts, each in a file of its own. Call BeginChange before changing an account. Commit accepts all changes
// since the last Commit or RollBack, and RollBack undoes them.
class AccountStore {
 public:
  explicit AccountStore(std::string folder);  // throws if an account can't be read

  const List<Shared<Account>>& All() const { return accounts_; }  // sorted by uaid
  Shared<Account> Find(int uaid) const;                           // null when there is none
  // The account that signs in with the credential, which is an AuthType and a token; null when there is none.
  Shared<Account> FindByCredential(const std::string& credential) const;
  Shared<Account> FindByUid(const std::string& uid) const;  // ignores case
  void AddCredential(Account& account, const std::string& credential) {
    account.credentials.push_back(HashOf(credential));
  }

  Shared<Account> Create();  // sets only the ids
  void Delete(const Account& account);

  void BeginChange(const Account& account) { changing_.insert(account.uaid); }
  const std::set<int>& changing() const { return changing_; }
  void Commit();
  void RollBack();
  void Save();  // writes committed changes; replaces each file atomically, so that a crash never leaves half of one
  const std::set<int>& unsaved() const { return unsaved_; }  // committed but not written; the next Save tries again

 private:
  static std::string HashOf(const std::string& credential);
  std::string PathOf(int uaid) const;

  const std::string folder_;
  List<Shared<Account>> accounts_;
  std::map<int, std::string> committed_;  // file contents; empty for a deleted account, whose uaid is never reused
  std::set<int> changing_, unsaved_;
};

// Cryptographically random, so that nobody can guess them.
std::string RandomToken();
int RandomNumber();  // above 0

}  // namespace backend
