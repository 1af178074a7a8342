#pragma once
#include <map>
#include <set>

#include "backend/game/account.h"

namespace backend {

// All accounts, each in a file of its own. Call BeginChange before changing an account. Then call Commit to keep the
// changes, or RollBack to undo all changes since the last Commit. Save writes the committed changes to the files.
class AccountStore {
 public:
  // Throws if an account can't be read. Account files of earlier builds are not read, but renamed.
  explicit AccountStore(std::string folder);

  const List<Shared<Account>>& All() const { return accounts_; }  // sorted by uaid, the account's number
  Shared<Account> Find(int uaid) const;                           // null when there is none
  // The account to which this credential belongs; null when there is none. A credential is a text that contains an
  // AuthType and a token.
  Shared<Account> FindByCredential(const std::string& credential) const;
  Shared<Account> FindByUid(const std::string& uid) const;  // `uid` is the id that players see, in upper or lower case
  void AddCredential(Account& account, const std::string& credential) {
    account.credentials.push_back(HashOf(credential));
  }

  Shared<Account> Create();             // sets only `uaid` and `uid`
  void Delete(const Account& account);  // RollBack does not undo this

  void BeginChange(const Account& account) { changing_.insert(account.uaid); }
  // The uaids for which BeginChange was called since the last Commit or RollBack.
  const std::set<int>& changing() const { return changing_; }
  void Commit();
  void RollBack();
  // Writes the committed changes. Replaces each file atomically, so that a crash can't leave a half-written file.
  void Save();
  // The uaids of accounts with committed changes that are not in the files yet, for example because a write has failed.
  // The next Save writes them.
  const std::set<int>& unsaved() const { return unsaved_; }

 private:
  static std::string HashOf(const std::string& credential);
  std::string PathOf(int uaid) const;

  const std::string folder_;
  List<Shared<Account>> accounts_;
  // The committed text of each account's file, by uaid. The text of a deleted account is empty. Its empty file is kept,
  // so that no new account gets the same uaid, even after a restart.
  std::map<int, std::string> committed_;
  std::set<int> changing_, unsaved_;
};

// Both functions return cryptographically random values, which nobody can guess.
std::string RandomToken();
int RandomNumber();  // always positive

}  // namespace backend
