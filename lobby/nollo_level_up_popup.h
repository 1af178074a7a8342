#pragma once
#include "ui/ui_popup_base.h"

// Announces the player's new level.
class NolloLevelUpPopup : public UIPopupBase {
 public:
  int ShowLevel = 0;
  Ref<Label> Level, MasteryPointText;

  static Ref<NolloLevelUpPopup> ShowNolloLevelUpPopup(int level, int addMasteryPoint);
  static Ref<NolloLevelUpPopup> GetPopup();
  void SetPopup(int level, int addMasteryPoint);
  void Close() { OnClick_Close(); }
};
