#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// Scales the canvas of its object: on tall screens, the templates' width fits the screen, on wide screens their height.
class CanvasScalerSetting : public Component {
 public:
  Ref<Canvas> scaler;     // the canvas on the same object
  Event<> resolution;     // raised when the safe area has changed
  engine::Rect safeRect;  // the safe area at the last fixed step

  void AddResolutionCheck(Action<> action) { resolution.Add(std::move(action)); }
  void SetScale();

  void OnCreated() override;
  void OnShown() override;
  void OnFixedStep() override;
};

// Sets the width of a panel to 9/16 of its height, but at most to the width of the canvas. The panel is as high as its
// parent.
class UIPanelWidthChecker : public Component {
 public:
  Ref<Rectangle> Panel, parent;
  engine::Rect safeRect;  // the panel's area at the last Refresh
  Ref<Canvas> canvas;     // by default the one that contains the parent

  void Refresh();

  void OnStart() override;
  void OnFrame() override;
};
