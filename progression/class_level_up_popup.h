#pragma once
#include "ui/ui_popup_base.h"

// Announces that the player has reached a higher class.
class ClassLevelUpPopup : public UIPopupBase {
 public:
  Ref<Picture> ClassIconImage;
  Ref<Label> ClassLevelText;
  int ClassLevel = 1;

  static Ref<ClassLevelUpPopup> ShowClassLevelUpPopup(int player_class);
  static Ref<ClassLevelUpPopup> GetPopup();
  void SetPopup(int player_class);
  void Close() { OnClick_Close(); }
  void OnClick_Close() override;
};
