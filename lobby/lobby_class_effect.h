#pragma once
#include "engine/engine.h"
#include "engine/particles.h"

// The effect around the avatar, which depends on the player's class. After a rise in class, it also plays a one-time
// effect.
class LobbyClassEffect : public Component {
 public:
  Ref<SceneObject> ChangeEffectObject;
  Ref<Particles> ChangeEffectParticleSystem;
  bool ShowChangeEffect = false;

  void OnStart() override;
  void OnFrame() override;
};
