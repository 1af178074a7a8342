#pragma once
#include "engine/engine.h"
#include "engine/particles.h"

// The effect around the avatar, which depends on the player's class (a rank that is reached by trophies). When the
// player has risen to a higher class, a second effect is played once.
class LobbyClassEffect : public Component {
 public:
  Ref<SceneObject> ChangeEffectObject;
  Ref<Particles> ChangeEffectParticleSystem;
  bool ShowChangeEffect = false;

  void OnStart() override;
  void OnFrame() override;
};
