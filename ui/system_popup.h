#pragma once
#include "ui/ui_popup_base.h"

// A message in front of everything. Each call creates a new popup, which is destroyed when it closes.
class SystemPopup : public UIPopupBase {
 public:
  Ref<Label> SystemText;

  static void ShowPopup(const std::string& text, Action<> callback = nullptr);  // `callback` runs when it closes

  void InitPopup(const std::string& text);
  void ActiveFalse() override;
};
