#pragma once
#include "engine/engine.h"
#include "engine/motion.h"

// Shows content in a frame. If the content is wider than the frame, it scrolls through the frame again and again.
// Otherwise, it is centred.
class FlowUI : public Component {
 public:
  Ref<Rectangle> parentRect;  // the frame
  Ref<Rectangle> myRect;      // the content
  Ref<Motion> sequence, tween;
  bool Check = false;  // whether the content's width must still be measured
  int Speed = 20;      // of the scrolling, in canvas units per second

  void SetFlow();

  void OnShown() override;
  void OnHidden() override;

 private:
  Routine MeasureWhenDrawn();
};
