#pragma once
#include "ui/ui_popup_base.h"

// A short message, which disappears after two seconds. It doesn't block touches.
class Ticker : public UIPopupBase {
 public:
  Ref<Label> text;

  void SetText(const std::string& str);  // also shows the message
  void Disable() { SetObjectActive(false); }

  void OnShown() override;
};
