#pragma once
#include "ui/ui_popup_base.h"

// Announces the player's new level.
class NolloLevelUpPopup : public UIPopupBase {
 public:
  int ShowLevel = 0;
  Ref<Label> Level, MasteryPointText;

  static Ref<NolloLevelUpPopup> ShowNolloLevelUpPopup(int level, int add_mastery_point);
  static Ref<NolloLevelUpPopup> GetPopup();
  void SetPopup(int level, int add_mastery_point);
  void Close() { OnClick_Close(); }
};
