#pragma once
#include "ui/ui_popup_base.h"

// Shows the operators' news that consists of a poster. When it closes, the list of the other news opens.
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
