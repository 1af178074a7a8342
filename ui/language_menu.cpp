#include "ui/language_menu.h"

COMPONENT(LanguageMenu, Component) {
  FIELDS(LanguageType, MenuButton)
  OPTIONAL(SelectOnImage, LanguageText)
}

void LanguageMenu::SetLanguageMenuInfo(
    SystemLanguage Language, const std::string& LanguageMenuButtonText, bool IsSelect) {
  LanguageType = Language;
  if (LanguageText) LanguageText->text = LanguageMenuButtonText;
  LanguageName = LanguageMenuButtonText;
  RefreshLanguageSelectState(IsSelect);
}

void LanguageMenu::RefreshLanguageSelectState(bool IsSelect) {
  if (SelectOnImage) SelectOnImage->SetObjectActive(IsSelect);
}
