#pragma once
#include "core/singleton.h"

// Checks names for forbidden words, spaces and special characters.
class ForbiddenWordManager : public Singleton<ForbiddenWordManager> {
 public:
  void Init() { ReRoad_ForbiddenWordTable(); }
  void ReRoad_ForbiddenWordTable();                    // called whenever the data tables are loaded
  bool IsUse_NickName(const std::string& name) const;  // true if the name isn't empty and has no forbidden words
  // Does the same as IsUse_NickName, and shows a message if the name isn't allowed.
  bool IsUse_NickName_Ticker(const std::string& name) const;
  static bool CheckingSpecialText(const std::string& text);  // true if the text contains a space or ASCII punctuation
  static bool CheckingSpaceText(const std::string& name);    // true if the name contains a space or is empty

  List<std::string> NickNameList;  // the forbidden words, in lower case
};
