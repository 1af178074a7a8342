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

  // Only stores the arguments. The animation starts when the caller shows the scene's object. At the moment of the
  // attack, OnPlaySkillEffect runs the callback.
  void PlayCutScene(Action<> play_skill_event_callback, bool is_my_info);

  // ---- called by events of the scene's animation ----
  void OnPlaySkillEffect();
  void OnCloseAvatarCutScene();
  void OnPlaySound(int sound_id);
};
