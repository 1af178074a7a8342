#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// Scales the canvas of its object, so that the contents fit the width of a tall screen, or the height of a wide screen.
class CanvasScalerSetting : public Component {
 public:
  Ref<Canvas> scaler;     // the canvas on the same object
  Event<> resolution;     // despite its name, this event is raised when the safe area has changed
  engine::Rect safeRect;  // the safe area at the last fixed step, to notice changes

  void AddResolutionCheck(Action<> action) { resolution.Add(std::move(action)); }
  void SetScale();

  void OnCreated() override;
  void OnShown() override;
  void OnFixedStep() override;
};

// Makes its object as high as the parent. The width becomes 9/16 of the height, but at most the width of the canvas.
// The object must be anchored to the top and the bottom of the parent.
class UIPanelWidthChecker : public Component {
 public:
  Ref<Rectangle> Panel, parent;
  engine::Rect safeRect;  // the panel's area at the last Refresh
  Ref<Canvas> canvas;     // by default the canvas that contains the panel

  void Refresh();

  void OnStart() override;
  void OnFrame() override;
};
