#pragma once
#include <map>

#include "core/singleton.h"
#include "core/system_language.h"

namespace TBL {
struct GAMECONSTANTDATA;
}

// The application itself, from the first scene to the end of the run.
class VeltraneApp : public Singleton<VeltraneApp> {
 public:
  // ---- data tables ----
  static const std::string_view TABLE_ENCRYPT_KEY, KEY;  // of this build and the content packed for it

  static std::string Decrypt128(std::string_view json);
  static std::string LoadTable(const std::string& Name);  // throws when it is missing or can't be read
  // Fills all tables. Gives the name of the one that could not be read, with which it stopped: the game can't go on
  // with half its tables. Empty when all is well.
  [[nodiscard]] std::string TableLoad();
  void InitializeGameConstantData();
  int GetGameConstantDataIntValue(std::string_view strKey) const;
  float GetGameConstantDataFloatValue(std::string_view strKey) const;

  std::map<std::string, Shared<const TBL::GAMECONSTANTDATA>, std::less<>> DicGameConstantDataInfo;

  // ---- language ----
  void InitializeLanguageInfo();
  void SetUseLanguageType(SystemLanguage NewLanguageType);
  std::string GetStringTableFileName() const;

  SystemLanguage UseLanguageType = SystemLanguage::Korean;
};
