#pragma once
#include "ui/ui_popup_base.h"

// Shows a picture that explains how to complete a step of a guide mission.
class GuideMissionPopup : public UIPopupBase {
 public:
  Ref<Picture> image;

  static void ShowGuideMissionPopup(const std::string& image_path);
  void SetPopup(const std::string& image_path) { image->sprite = image_path; }
};

// Congratulates the player on completing a guide mission. When the popup closes, GuideMissionUI shows the next mission.
class MissionClearPopup : public UIPopupBase {
 public:
  static void ShowMissionClearPopup();
  void Close() { OnClick_Close(); }
  void OnClick_Close() override;
};
