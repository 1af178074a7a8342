#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// Sets up the lobby when its scene begins.
class LobbyManager : public Component {
 public:
  Ref<Canvas> AvatarCanvas;  // shows the background behind the avatar, but not the avatar itself

  void OnStart() override;
};
