#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"
#include "engine/motion.h"

// A picture that covers a part of the screen and uncovers it again, so that this part can change unseen. It blocks
// touches meanwhile, and is hidden once it has uncovered everything.
class ScreenTransition : public Component {
 public:
  float duration = 0.5f;  // seconds to cover everything, and again to uncover it
  Event<> Completed;      // raised when it covers everything, and again when it has uncovered it

  void Cover() { Play(0); }
  void Uncover() { Play(1); }

  void OnShown() override;

 private:
  void Play(float factor);

  Ref<engine::Dissolve> dissolve_;
  Ref<Motion> motion_;
};
