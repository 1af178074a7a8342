#pragma once
#include "core/singleton.h"

// Words that no nickname may contain.
class ForbiddenWordManager : public Singleton<ForbiddenWordManager> {
 public:
  void Init() { ReRoad_ForbiddenWordTable(); }
  void ReRoad_ForbiddenWordTable();  // with every load of the data tables
  bool IsUse_NickName(const std::string& nick_name) const;
  bool IsUse_NickName_Ticker(const std::string& nick_name) const;  // and tells the player if not
  static bool CheckingSpecialText(const std::string& txt);         // has one
  static bool CheckingSpaceText(const std::string& NickName);      // has one, or is empty

  List<std::string> NickNameList;  // the words, in the order of their table
};
