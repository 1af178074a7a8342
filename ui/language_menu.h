#pragma once
#include "core/system_language.h"
#include "engine/control.h"
#include "engine/engine.h"

// An entry of the language list in the options.
class LanguageMenu : public Component {
 public:
  SystemLanguage LanguageType{};
  Ref<Button> MenuButton;
  Ref<Picture> SelectOnImage;
  Ref<Label> LanguageText;
  std::string LanguageName;

  void SetLanguageMenuInfo(SystemLanguage language, const std::string& language_menu_button_text, bool is_select);
  void RefreshLanguageSelectState(bool is_select);
};

// Not used at present: the language list consists of LanguageMenu components.
struct LanguageMenuInfo {
  SystemLanguage LanguageType{};
  Ref<Button> MenuButton;
  Ref<Picture> SelectOnImage;
};
