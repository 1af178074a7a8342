#pragma once
#include "engine/engine.h"
#include "engine/motion.h"

// Scrolls its content if the content is wider than the frame, and otherwise centres it.
class FlowUI : public Component {
 public:
  Ref<Rectangle> parentRect, myRect;  // the frame and the content
  Ref<Motion> sequence, tween;
  bool Check = false;  // true until the content has been measured
  int Speed = 20;      // units per second

  void SetFlow();

  void OnShown() override;
  void OnHidden() override;

 private:
  Routine MeasureWhenDrawn();
};
