#pragma once
#include "engine/engine.h"

// The deck editor.
class LobbyDeckInfo : public Component {
 public:
  void UpdateLobbyCard() {}
};
