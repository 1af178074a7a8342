#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// Fits its canvas to the safe area: to its width on tall screens, to its height on wide ones.
class CanvasScalerSetting : public Component {
 public:
  Ref<Canvas> scaler;  // of its own object
  Event<> resolution;  // the safe area has changed
  engine::Rect safeRect;

  void AddResolutionCheck(Action<> action) { resolution.Add(std::move(action)); }
  void SetScale();

  void OnCreated() override;
  void OnShown() override;
  void OnFixedStep() override;
};

// Keeps a panel that is as high as its parent at most 9/16 as wide.
class UIPanelWidthChecker : public Component {
 public:
  Ref<Rectangle> Panel, parent;
  engine::Rect safeRect;  // of the panel, as it was handled last
  Ref<Canvas> canvas;     // that of its parent unless the template names one

  void Refresh();

  void OnStart() override;
  void OnFrame() override;
};
