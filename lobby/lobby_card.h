#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// A card of the deck editor.
class LobbyCard : public Component {
 public:
  Ref<Button> button;
};
