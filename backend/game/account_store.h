#pragma once
#include <map>
#include <set>

#include "backend/game/account.h"

namespace backend {

// All accounts, each in a file of its own. Whoever is about to change one says so; what has changed then counts with
// Commit, or is undone by RollBack.
class AccountStore {
 public:
  explicit AccountStore(std::string folder);  // throws when it holds an account that can't be read

  const List<Shared<Account>>& All() const { return accounts_; }  // by their number
  Shared<Account> Find(int uaid) const;                           // null when there is none
  // Whoever signs in with it. A credential is a kind of account and its token.
  Shared<Account> FindBy(const std::string& credential) const;
  Shared<Account> FindByUid(const std::string& uid) const;  // in capitals or not
  void Link(Account& account, const std::string& credential) { account.credentials.push_back(Mark(credential)); }

  Shared<Account> Create();  // with nothing but its ids
  void Drop(const Account& account);

  void Change(const Account& account) { changing_.insert(account.uaid); }
  const std::set<int>& changing() const { return changing_; }
  void Commit();
  void RollBack();
  void Save();  // what was committed; however the process ends, a file holds this state of its account or the last one
  const std::set<int>& unsaved() const { return unsaved_; }  // what the disk did not take, to be tried again

 private:
  static std::string Mark(const std::string& credential);
  std::string File(int uaid) const;

  const std::string folder_;
  List<Shared<Account>> accounts_;
  std::map<int, std::string> committed_;  // the files' texts; that of a deleted account is empty and keeps its number
  std::set<int> changing_, unsaved_;
};

// Nobody can guess them.
std::string RandomToken();
int RandomNumber();  // above 0

}  // namespace backend
