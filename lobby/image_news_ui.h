#pragma once
#include "ui/ui_popup_base.h"

// Shows the first news item of the type GMNewsType::Image. When the player closes this window, the list of the other
// news opens, unless there are none.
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
