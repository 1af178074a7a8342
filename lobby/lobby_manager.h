#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// Sets the lobby up when its scene begins.
class LobbyManager : public Component {
 public:
  Ref<Canvas> AvatarCanvas;  // behind the lobby's page

  void OnStart() override;
};
