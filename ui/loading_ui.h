#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// Chooses the picture and the order of the tips at random each time the loading panel is shown.
class LoadingUI : public Component {
 public:
  Ref<Label> TipText;
  List<Ref<Picture>> RandomImageList;  // one of them is shown
  List<int> TipList;                   // ids in LOADINGTIPDATA, in the order in which they are shown
  int CurShowIndex = 0;
  Ref<RunningRoutine> ShowTipProcess;

  void SelectRandomImage();
  void StartShowTip();
  void ShuffleTipList();
  Routine ShowTip();

  void OnShown() override;
  void OnHidden() override;
};

// Turns an image in steps, like the hand of a clock.
class LoadingScript : public Component {
 public:
  Ref<SceneObject> image;
  float timeStep = 0;      // seconds between two steps
  float oneStepAngle = 0;  // degrees
  double startTime = 0;    // game time of the last step

  void OnStart() override { startTime = engine::Clock::now; }
  void OnFrame() override;
};

// Does nothing. The class exists because the template of the loading panel contains a component with this name.
class Loading : public Component {};
