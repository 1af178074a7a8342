#pragma once
#include "ui/ui_popup_base.h"

// Shows the news item that has a picture (GMNewsType::Image). When this window closes, the list of the other news
// opens, unless it is empty.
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
