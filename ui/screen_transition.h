#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"
#include "engine/motion.h"

// Covers what lies behind its picture and gives it free again, so that it can change unseen and untouched. It is hidden
// when it has gone.
class ScreenTransition : public Component {
 public:
  float duration = 0.5f;  // seconds, each way
  Event<> Completed;      // when it covers all, and when it has gone

  void Cover() { Play(0); }
  void Uncover() { Play(1); }

  void OnShown() override;

 private:
  void Play(float factor);

  Ref<engine::Dissolve> dissolve_;
  Ref<Motion> motion_;
};
