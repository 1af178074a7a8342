#pragma once
#include "core/singleton.h"

// Words that no nickname may contain.
class ForbiddenWordManager : public Singleton<ForbiddenWordManager> {
 public:
  void Init() { ReRoad_ForbiddenWordTable(); }
  void ReRoad_ForbiddenWordTable();  // with every load of the data tables
  bool IsUse_NickName(const std::string& nick_name) const;

  List<std::string> NickNameList;  // the words, in the order of their table
};
