#include "ui/language_menu.h"

COMPONENT(LanguageMenu, Component) {
  FIELDS(LanguageType, MenuButton)
  OPTIONAL(SelectOnImage, LanguageText)
}

void LanguageMenu::SetLanguageMenuInfo(
    SystemLanguage language, const std::string& language_menu_button_text, bool is_select) {
  LanguageType = language;
  if (LanguageText) LanguageText->text = language_menu_button_text;
  LanguageName = language_menu_button_text;
  RefreshLanguageSelectState(is_select);
}

void LanguageMenu::RefreshLanguageSelectState(bool is_select) {
  if (SelectOnImage) SelectOnImage->SetObjectActive(is_select);
}
