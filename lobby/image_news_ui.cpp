#include "lobby/image_news_ui.h"

#include "account/game_news_info.h"
#include "account/user_info_manager.h"
#include "tables/text_tables.h"
#include "ui/ui_manager.h"
#include "ui/window_opener.h"

COMPONENT(ImageNewsUI, UIPopupBase) { FIELDS(NewsBGImage, NewsTitleText, NewsInfoText) }

Ref<ImageNewsUI> ImageNewsUI::ShowImageNewsUI() { return OpenWindow<ImageNewsUI>("GameImageNewsPupup"); }

void ImageNewsUI::ResetUI() {
  NewsTitleText->text = "";
  NewsInfoText->text = "";
}

void ImageNewsUI::Refresh() {
  ResetUI();
  const auto news = User().GetImageNewsInfo();
  if (!news) return;
  if (const auto picture = TBL::NOTICEDATA_TABLE::FindById(TBL::NOTICEDATA::PictureNewsID))
    NewsBGImage->sprite = picture->ImagePath;
  NewsTitleText->text = news->NewsTitle;
  NewsInfoText->text = news->NewsDesc;
  news->IsRead = true;
}

void ImageNewsUI::OnClick_Close() {
  if (User().GetGameNewsInfoCount(GMNewsType::Normal) > 0) UI().ShowGameNormalNewsUI();
  UIPopupBase::OnClick_Close();
}
