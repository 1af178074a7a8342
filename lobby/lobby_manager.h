#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// Sets up the lobby when its scene begins.
class LobbyManager : public Component {
 public:
  Ref<Canvas> AvatarCanvas;  // the scenery behind the lobby

  void OnStart() override;
};
