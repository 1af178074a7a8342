#pragma once
#include "engine/engine.h"
#include "engine/motion.h"

// Shows content in a box. If the content is wider than the box, it scrolls through the box again and again.
// Otherwise, it is centred.
class FlowUI : public Component {
 public:
  Ref<Rectangle> parentRect;  // the box
  Ref<Rectangle> myRect;      // the content
  Ref<Motion> sequence;       // repeats `tween` endlessly
  Ref<Motion> tween;          // scrolls the content through the box once
  bool Check = false;         // whether the content's width must still be measured
  int Speed = 20;             // speed of the scrolling, in canvas units per second

  void SetFlow();

  void OnShown() override;
  void OnHidden() override;

 private:
  Routine MeasureWhenDrawn();
};
