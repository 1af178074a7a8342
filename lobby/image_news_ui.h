#pragma once
#include "ui/ui_popup_base.h"

// Shows the news for which the operators have chosen a poster. When this window closes, the list of the other news
// opens.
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
