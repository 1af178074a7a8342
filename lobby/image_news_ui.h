#pragma once
#include "ui/ui_popup_base.h"

// The operators' news that come as a poster; the others follow when it closes.
class ImageNewsUI : public UIPopupBase {
 public:
  Ref<Picture> NewsBGImage;
  Ref<Label> NewsTitleText, NewsInfoText;

  static Ref<ImageNewsUI> ShowImageNewsUI();
  void SetPopup() { Refresh(); }
  void Refresh();
  void ResetUI();
  void OnClick_Close() override;
};
