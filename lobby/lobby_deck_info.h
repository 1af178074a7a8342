#pragma once
#include "engine/engine.h"

// The deck editor.
class LobbyDeckInfo : public Component {
 public:
  void UpdateLobbyCard() {}
  void UpdateLobbyEmoticon() {}
  void UpdateLobbyAvatar() {}
  void UpdateToggle() {}
  void ResetReleaseCard() {}  // puts back what was picked
  void ResetRelaseEmoticon() {}
  void SetScrollRefresh() {}
  void SetMasteryIcon() {}
};
