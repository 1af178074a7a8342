#pragma once
#include "core/system_language.h"
#include "engine/engine.h"

// Asks in one language whether the new content may be downloaded.
struct ResourceUpdatePopupInfo {
  SystemLanguage LanguageType{};
  std::string Title, Message, ButtonText;  // the message says where its lines end as "\n", and the size as {0}

  std::string GetPopupMessage() const;
};
