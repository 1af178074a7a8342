#pragma once
#include "engine/engine.h"
#include "engine/motion.h"

// Moves content that is wider than its frame through the frame, again and again. Centres other content.
class FlowUI : public Component {
 public:
  Ref<Rectangle> parentRect, myRect;  // the frame and the content
  Ref<Motion> sequence, tween;
  bool Check = false;  // true from showing the object until its content has been measured
  int Speed = 20;      // units per second

  void SetFlow();

  void OnShown() override;
  void OnHidden() override;

 private:
  Routine MeasureWhenDrawn();
};
