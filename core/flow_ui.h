#pragma once
#include "engine/engine.h"
#include "engine/motion.h"

// Scrolls a content that is wider than its frame, and centres one that fits.
class FlowUI : public Component {
 public:
  Ref<Rectangle> parentRect, myRect;  // the frame and the content
  Ref<Motion> sequence, tween;
  bool Check = false;  // it has yet to be measured
  int Speed = 20;      // units a second

  void SetFlow();

  void OnShown() override;
  void OnHidden() override;

 private:
  Routine MeasureWhenDrawn();
};
