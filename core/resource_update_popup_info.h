#pragma once
#include "core/system_language.h"
#include "engine/engine.h"

// The texts, in one language, of the popup that asks whether new content may be downloaded.
struct ResourceUpdatePopupInfo {
  SystemLanguage LanguageType{};
  std::string Title, Message, ButtonText;  // in Message, {0} stands for the download's size

  // In Message, a line break is written as a backslash and an n. This function returns Message with real line breaks.
  std::string GetPopupMessage() const;
};
