#pragma once
#include "engine/camera.h"
#include "engine/engine.h"

// The full-screen scene in which an avatar attacks with its soul charges.
class AvatarCutScene : public Component {
 public:
  Ref<Camera> AvatarCutSceneCamera;
  Action<> OnPlayActionCallback;
  bool IsMyInfo = false;  // it shows the player's own avatar

  void PlayCutScene(Action<> PlaySkillEventCallback, bool MyInfo);

  // ---- events of its animation ----
  void OnPlaySkillEffect();
  void OnCloseAvatarCutScene();
  void OnPlaySound(int SoundID);
};
