#include "core/useable_language_manager.h"

using NetworkVeltrane::UseableLanguageManager;

RECORD(UseableLanguage, LanguageType, LanguageName)
RECORD(UseableLanguageListScriptableObject, LanguageList)
COMPONENT(NetworkVeltrane::UseableLanguageManager, Component) { FIELDS(UseableLanguageObject) }

const List<UseableLanguage>* UseableLanguageManager::GetUseableLanguageList() const {
  return IsEnable() ? &UseableLanguageObject->LanguageList : nullptr;
}

const UseableLanguage* UseableLanguageManager::Find(SystemLanguage language) const {
  if (!IsEnable()) return nullptr;
  const auto found = std::ranges::find(UseableLanguageObject->LanguageList, language, &UseableLanguage::LanguageType);
  return found == UseableLanguageObject->LanguageList.end() ? nullptr : &*found;
}

std::string UseableLanguageManager::GetLanguageName(SystemLanguage language_type) const {
  const UseableLanguage* found = Find(language_type);
  return found ? found->LanguageName : "";
}
