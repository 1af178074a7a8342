#pragma once
#include "ui/ui_popup_base.h"

// A message over everything. Each is made for itself and destroyed when it has closed.
class SystemPopup : public UIPopupBase {
 public:
  Ref<Label> SystemText;

  static void ShowPopup(const std::string& text, Action<> callback = nullptr);  // runs when any button closes it

  void InitPopup(const std::string& text);
  void ActiveFalse() override;
};
