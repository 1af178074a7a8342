#pragma once
#include "core/singleton_mono.h"
#include "core/system_language.h"

struct UseableLanguage {
  SystemLanguage LanguageType{};
  std::string LanguageName;  // in that language
};

struct UseableLanguageListScriptableObject {
  List<UseableLanguage> LanguageList;  // in the order of the options
};

namespace NetworkVeltrane {

// The languages that this build can be played in. Its template holds them; without one there is only Korean.
class UseableLanguageManager : public CSingletonMono<UseableLanguageManager> {
 public:
  void OnShown() override { engine::Scenes::Keep(object()); }

  bool IsEnable() const { return bool(UseableLanguageObject); }
  const List<UseableLanguage>* GetUseableLanguageList() const;  // null without a template
  bool IsUseableLanguageType(SystemLanguage CheckLanguageType) const { return Find(CheckLanguageType); }
  std::string GetLanguageName(SystemLanguage LanguageType) const;

  Shared<UseableLanguageListScriptableObject> UseableLanguageObject;

 private:
  const UseableLanguage* Find(SystemLanguage language) const;
};

}  // namespace NetworkVeltrane
