#pragma once
#include "core/singleton_mono.h"
#include "core/system_language.h"

struct UseableLanguage {
  SystemLanguage LanguageType{};
  std::string LanguageName;  // the language's name in the language itself, such as "한국어" for Korean
};

struct UseableLanguageListScriptableObject {
  List<UseableLanguage> LanguageList;  // in the order in which the options window shows them
};

namespace NetworkVeltrane {

// Holds the list of the languages that this build supports. Without this list, the game is always in Korean.
class UseableLanguageManager : public CSingletonMono<UseableLanguageManager> {
 public:
  void OnShown() override { engine::Scenes::Keep(object()); }

  bool IsEnable() const { return bool(UseableLanguageObject); }
  const List<UseableLanguage>* GetUseableLanguageList() const;  // null if there is no list
  bool IsUseableLanguageType(SystemLanguage check_language_type) const { return Find(check_language_type); }
  std::string GetLanguageName(SystemLanguage language_type) const;

  Shared<UseableLanguageListScriptableObject> UseableLanguageObject;  // the list; null if there is none

 private:
  const UseableLanguage* Find(SystemLanguage language) const;
};

}  // namespace NetworkVeltrane
