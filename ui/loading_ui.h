#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// The loading panel's picture and tips: other ones each time it is shown.
class LoadingUI : public Component {
 public:
  Ref<Label> TipText;
  List<Ref<Picture>> RandomImageList;  // one of them is shown
  List<int> TipList;                   // LOADINGTIPDATA, in the order in which they are shown
  int CurShowIndex = 0;
  Ref<Running> ShowTipProcess;

  void SelectRandomImage();
  void StartShowTip();
  void ShuffleTipList();
  Routine ShowTip();

  void OnShown() override;
  void OnHidden() override;
};

// Turns an image step by step, as a clock's hand.
class LoadingScript : public Component {
 public:
  Ref<SceneObject> image;
  float timeStep = 0;      // seconds
  float oneStepAngle = 0;  // degrees
  double startTime = 0;    // of the last step

  void OnStart() override { startTime = engine::Clock::now; }
  void OnFrame() override;
};

// Marks the panel of a template.
class Loading : public Component {};
