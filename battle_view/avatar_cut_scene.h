#pragma once
#include "engine/camera.h"
#include "engine/engine.h"

// The full-screen scene in which the avatar of a round's winner attacks the loser with soul charges. Players buy these
// charges with soul points.
class AvatarCutScene : public Component {
 public:
  Ref<Camera> AvatarCutSceneCamera;
  Action<> OnPlayActionCallback;
  bool IsMyInfo = false;  // shows the player's own avatar, not the opponent's

  // Stores the callback for OnPlaySkillEffect(). The animation itself starts when the scene's object is shown.
  void PlayCutScene(Action<> PlaySkillEventCallback, bool MyInfo);

  // ---- called by events of the scene's animation ----
  void OnPlaySkillEffect();
  void OnCloseAvatarCutScene();
  void OnPlaySound(int SoundID);
};
