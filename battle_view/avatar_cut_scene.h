#pragma once
#include "engine/camera.h"
#include "engine/engine.h"

// The full-screen scene in which an avatar attacks with its soul charges.
class AvatarCutScene : public Component {
 public:
  Ref<Camera> AvatarCutSceneCamera;
  Action<> OnPlayActionCallback;
  bool IsMyInfo = false;  // shows the player's own avatar, not the opponent's

  // Sets what the scene's animation will call. The animation itself starts when the object is shown.
  void PlayCutScene(Action<> PlaySkillEventCallback, bool MyInfo);

  // ---- called by events of the scene's animation ----
  void OnPlaySkillEffect();
  void OnCloseAvatarCutScene();
  void OnPlaySound(int SoundID);
};
