#pragma once
#include "engine/camera.h"
#include "engine/engine.h"

// Fills the screen when a player spends his soul charges.
class AvatarCutScene : public Component {
 public:
  Ref<Camera> AvatarCutSceneCamera;
  Action<> OnPlayActionCallback;
  bool IsMyInfo = false;  // the own avatar

  void PlayCutScene(Action<> PlaySkillEventCallback, bool MyInfo);

  // ---- events of its animation ----
  void OnPlaySkillEffect();
  void OnCloseAvatarCutScene();
  void OnPlaySound(int SoundID);
};
