#pragma once
#include "engine/engine.h"
#include "engine/particles.h"

// What surrounds the avatar of a class. After a rise it shows once that the class has changed.
class LobbyClassEffect : public Component {
 public:
  Ref<SceneObject> ChangeEffectObject;
  Ref<Particles> ChangeEffectParticleSystem;
  bool ShowChangeEffect = false;

  void OnStart() override;
  void OnFrame() override;
};
