#pragma once
#include "ui/ui_popup_base.h"

// How a step is done, as a picture.
class GuideMissionPopup : public UIPopupBase {
 public:
  Ref<Picture> image;

  static void ShowGuideMissionPopup(const std::string& imagePath);
  void SetPopup(const std::string& imagePath) { image->sprite = imagePath; }
};

// A mission was finished and its reward taken. The guide goes on to the next when it closes.
class MissionClearPopup : public UIPopupBase {
 public:
  static void ShowMissionClearPopup();
  void Close() { OnClick_Close(); }
  void OnClick_Close() override;
};
