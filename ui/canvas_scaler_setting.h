#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// Fits its canvas to the safe area: to its width on tall screens, to its height on wide ones.
class CanvasScalerSetting : public Component {
 public:
  Ref<Canvas> scaler;  // the canvas on the same object
  Event<> resolution;  // raised when the safe area has changed
  engine::Rect safeRect;

  void AddResolutionCheck(Action<> action) { resolution.Add(std::move(action)); }
  void SetScale();

  void OnCreated() override;
  void OnShown() override;
  void OnFixedStep() override;
};

// Limits the width of a panel, which is as high as its parent, to 9/16 of its height.
class UIPanelWidthChecker : public Component {
 public:
  Ref<Rectangle> Panel, parent;
  engine::Rect safeRect;  // the panel's area at the last Refresh
  Ref<Canvas> canvas;     // the parent's, unless the template names another

  void Refresh();

  void OnStart() override;
  void OnFrame() override;
};
