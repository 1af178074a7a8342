#pragma once
#include "ui/ui_popup_base.h"

// A line of text that is shown for two seconds and doesn't block touches.
class Ticker : public UIPopupBase {
 public:
  Ref<Label> text;

  void SetText(const std::string& str);
  void Disable() { SetObjectActive(false); }

  void OnShown() override;
};
