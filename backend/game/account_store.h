#pragma once
#include "backend/game/account.h"

namespace backend {

// All accounts, in one file.
class AccountStore {
 public:
  explicit AccountStore(std::string file);  // throws when there is one that can't be read

  const List<Shared<Account>>& All() const { return content_.accounts; }
  Shared<Account> Find(int uaid) const;  // null when there is none
  // Whoever signs in with it. A credential is a kind of account and its token.
  Shared<Account> FindBy(const std::string& credential) const;
  Shared<Account> FindByUid(const std::string& uid) const;
  void Link(Account& account, const std::string& credential) { account.credentials.push_back(Mark(credential)); }

  Shared<Account> Create();  // with nothing but its ids
  void Drop(const Account& account);

  void Changed() { changed_ = true; }
  void Save();  // if anything changed; however the process ends, the file holds this state or the last one

  struct Content {
    int last_uaid = 1000;
    List<Shared<Account>> accounts;
  };

 private:
  static std::string Mark(const std::string& credential);

  const std::string file_;
  Content content_;
  bool changed_ = false;
};

// Nobody can guess them.
std::string RandomToken();
int RandomNumber();  // above 0

}  // namespace backend
