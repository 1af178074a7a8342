#pragma once
#include "engine/camera.h"
#include "engine/engine.h"

// A scene that fills the screen after a round: the winner's avatar attacks the loser. It is only shown if the winner
// has bought this attack with soul points.
class AvatarCutScene : public Component {
 public:
  Ref<Camera> AvatarCutSceneCamera;
  Action<> OnPlayActionCallback;
  bool IsMyInfo = false;  // shows the player's own avatar, not the opponent's

  // Stores the arguments for the animation, which starts when the scene's object is shown. OnPlaySkillEffect runs the
  // callback at the moment of the attack.
  void PlayCutScene(Action<> PlaySkillEventCallback, bool MyInfo);

  // ---- called by events of the scene's animation ----
  void OnPlaySkillEffect();
  void OnCloseAvatarCutScene();
  void OnPlaySound(int SoundID);
};
