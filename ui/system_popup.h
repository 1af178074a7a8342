#pragma once
#include "ui/ui_popup_base.h"

// A message in front of all pages and other popups. Each call of ShowPopup creates a new SystemPopup, which is
// destroyed when the player closes it.
class SystemPopup : public UIPopupBase {
 public:
  Ref<Label> SystemText;

  static void ShowPopup(const std::string& text, Action<> on_closed = nullptr);

  void InitPopup(const std::string& text);
  void ActiveFalse() override;
};
