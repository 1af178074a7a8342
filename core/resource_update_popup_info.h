#pragma once
#include "core/system_language.h"
#include "engine/engine.h"

// The texts, in one language, of the popup that asks whether new content may be downloaded.
struct ResourceUpdatePopupInfo {
  SystemLanguage LanguageType{};
  std::string Title, Message, ButtonText;  // in Message, the two characters "\n" end a line, and {0} is the size

  std::string GetPopupMessage() const;
};
