#include "lobby/normal_news_info.h"

#include "account/game_news_info.h"
#include "account/user_info_manager.h"
#include "core/system_def.h"
#include "engine/format.h"
#include "lobby/normal_news_ui.h"
#include "lobby/panel_holder.h"
#include "tables/text_tables.h"

COMPONENT(NormalNewsInfo, Component) {
  FIELDS(NewsTypeImage, NewMarkImage, UpdateDateText, NewsTitleText)
  CALLS(OnClickNewsInfo)
}

void NormalNewsInfo::ResetNewsInfo() {
  NewsInfo = nullptr;
  NewsPopupUI = nullptr;
  UpdateDateText->text = "";
  NewsTitleText->text = "";
  NewMarkImage->SetObjectActive(false);
}

// Shows the news, or hides this row if this version of the client doesn't know the kind of news.
void NormalNewsInfo::RefreshNewsInfo(Shared<GameNewsInfo> news, Ref<NormalNewsUI> window) {
  SetObjectActive(false);
  ResetNewsInfo();
  if (!news || news->NewsType != GMNewsType::Normal) return;
  const auto kind = TBL::NOTICEDATA_TABLE::FindById(static_cast<int>(news->NewsImageType));
  if (!kind) return;
  NewsInfo = news;
  NewsPopupUI = window;
  NewsTypeImage->sprite = kind->ImagePath;
  NewMarkImage->SetObjectActive(!NewsInfo->IsRead);
  const DateTime date = SystemDef::ToDeviceTime(SystemDef::ConvertFromUnixTimestamp(NewsInfo->UpdateDate));
  UpdateDateText->text = engine::Format("UPDATE - {0}/{1:D2}/{2:D2}", date.Year(), date.Month(), date.Day());
  NewsTitleText->text = NewsInfo->NewsTitle;
  SetObjectActive(true);
}

void NormalNewsInfo::OnClickNewsInfo() {
  if (!NewsInfo || !NewsPopupUI) return;
  if (!std::exchange(NewsInfo->IsRead, true)) {
    User().SaveGameNewsReadHistory(NewsInfo->NewsNo);
    NewMarkImage->SetObjectActive(false);
    RefreshDot(RedDotContentsType::GameNews);
  }
  NewsPopupUI->ShowNormalNewsInfo(NewsInfo);
}
