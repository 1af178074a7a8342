#include "lobby/normal_news_ui.h"

#include "account/game_news_info.h"
#include "account/user_info_manager.h"
#include "core/resource_manager.h"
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
  while (NormalNewsList.size() < news.size()) {
    const auto row = ResourceManager::Instance().InstantiatePrefab(PrefabConstData::GetPrefab("NormalNews"), nullptr);
    row->SetActive(false);
    row->SetParent(*Content);
    NormalNewsList.push_back(row->Get<NormalNewsInfo>());
  }
  for (size_t i = 0; i < news.size(); ++i) NormalNewsList[i]->RefreshNewsInfo(news[i], this);
}

void NormalNewsUI::ResetUI() {
  for (const auto& row : NormalNewsList) row->SetObjectActive(false);
  CloseNewsInfo();
}

void NormalNewsUI::ShowNormalNewsInfo(Shared<GameNewsInfo> ShowInfo) {
  if (!ShowInfo) return;
  UI().SoftenChange();
  CurShowNewsInfo = ShowInfo;
  NewsInfoObject->SetActive(true);
  NewsInfo_TitleText->text = ShowInfo->NewsTitle;
  NewsInfo_InfoText->text = ShowInfo->NewsDesc;
  NewsInfo_GotoLinkBtn->SetObjectActive(!ShowInfo->LinkURL.empty());
  NewsInfo_GotoLinkBtnText->text = ShowInfo->LinkTitle;
}

void NormalNewsUI::CloseNewsInfo() {
  if (NewsInfoObject->active()) UI().SoftenChange();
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

// If the panel with a text is open, the Escape key only closes this panel.
void NormalNewsUI::OnEscape() {
  if (NewsInfoObject->active()) {
    CloseNewsInfo();
  } else {
    OnClick_Close();
  }
}
