#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"
#include "engine/motion.h"

// A picture that gradually covers a part of the screen, so that this part can change unseen. Cover activates the
// picture's object, which then blocks touches until Uncover has ended.
class ScreenTransition : public Component {
 public:
  float duration = 0.5f;  // seconds that covering takes; uncovering takes the same time
  Event<> Completed;      // raised when the whole part is covered, and again when it is uncovered

  void Cover();
  void Uncover() { Play(1); }

  void OnShown() override;

 private:
  void Play(float end_dissolve_factor);  // 0 covers the part, 1 uncovers it

  Ref<engine::Dissolve> dissolve_;
  Ref<Motion> motion_;
};
