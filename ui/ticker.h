#pragma once
#include "ui/ui_popup_base.h"

// A line of text that shows for two seconds and is in nobody's way.
class Ticker : public UIPopupBase {
 public:
  Ref<Label> text;

  void SetText(const std::string& str);
  void Disable() { SetShown(false); }

  void OnShown() override;
};
