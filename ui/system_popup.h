#pragma once
#include "ui/ui_popup_base.h"

// A message in front of everything. ShowPopup creates a new popup each time; it is destroyed when the player closes it.
class SystemPopup : public UIPopupBase {
 public:
  Ref<Label> SystemText;

  static void ShowPopup(const std::string& text, Action<> on_closed = nullptr);

  void InitPopup(const std::string& text);
  void ActiveFalse() override;
};
