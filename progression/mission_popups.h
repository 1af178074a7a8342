#pragma once
#include "ui/ui_popup_base.h"

// Shows a picture that explains how to complete a step.
class GuideMissionPopup : public UIPopupBase {
 public:
  Ref<Picture> image;

  static void ShowGuideMissionPopup(const std::string& imagePath);
  void SetPopup(const std::string& imagePath) { image->sprite = imagePath; }
};

// Celebrates a finished mission after its reward was taken. The guide shows the next mission when the popup closes.
class MissionClearPopup : public UIPopupBase {
 public:
  static void ShowMissionClearPopup();
  void Close() { OnClick_Close(); }
  void OnClick_Close() override;
};
