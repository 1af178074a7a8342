#include "lobby/normal_news_ui.h"

#include "account/game_news_info.h"
#include "account/user_info_manager.h"
#include "engine/device.h"
#include "lobby/normal_news_info.h"
#include "ui/ui_manager.h"
#include "ui/window_opener.h"

COMPONENT(NormalNewsUI, UIPopupBase) {
  FIELDS(Content, NewsInfoObject, NewsInfo_TitleText, NewsInfo_InfoText, NewsInfo_GotoLinkBtn, NewsInfo_GotoLinkBtnText)
  CALLS(OnClickNewsInfoClose, OnClickNewsInfoGotoLink)
}

Ref<NormalNewsUI> NormalNewsUI::ShowNormalNewsUI() { return OpenWindow<NormalNewsUI>("GameNewsPopup"); }

void NormalNewsUI::Refresh() {
  ResetUI();
  if (!Content) return;
  const auto news = User().GetSortedByShowOrder(GMNewsType::Normal);
  while (NormalNewsList.size() < news.size())
    NormalNewsList.push_back(PrefabConstData::Make("NormalNews", *Content)->Get<NormalNewsInfo>());
  for (size_t i = 0; i < news.size(); ++i) NormalNewsList[i]->RefreshNewsInfo(news[i], this);
}

void NormalNewsUI::ResetUI() {
  for (const auto& row : NormalNewsList) row->SetObjectActive(false);
  CloseNewsInfo();
}

void NormalNewsUI::ShowNormalNewsInfo(Shared<GameNewsInfo> news) {
  if (!news) return;
  UI().FadeOutPreviousScreen();
  CurShowNewsInfo = news;
  NewsInfoObject->SetActive(true);
  NewsInfo_TitleText->text = news->NewsTitle;
  NewsInfo_InfoText->text = news->NewsDesc;
  NewsInfo_GotoLinkBtn->SetObjectActive(!news->LinkURL.empty());
  NewsInfo_GotoLinkBtnText->text = news->LinkTitle;
}

void NormalNewsUI::CloseNewsInfo() {
  if (NewsInfoObject->active()) UI().FadeOutPreviousScreen();
  CurShowNewsInfo = nullptr;
  NewsInfoObject->SetActive(false);
}

void NormalNewsUI::OnClickNewsInfoGotoLink() {
  if (CurShowNewsInfo && !CurShowNewsInfo->LinkURL.empty()) engine::Device::OpenInBrowser(CurShowNewsInfo->LinkURL);
}

void NormalNewsUI::OnClick_Close() {
  CloseNewsInfo();
  UIPopupBase::OnClick_Close();
}

// If the panel with the text of a news item is open, the Escape key only closes this panel.
void NormalNewsUI::OnEscape() {
  if (NewsInfoObject->active()) {
    CloseNewsInfo();
  } else {
    OnClick_Close();
  }
}
