#include "progression/death_match_event_mode_ui.h"

#include "account/user_info_manager.h"
#include "core/prefab_const_data.h"
#include "engine/format.h"
#include "lobby/matching_packets.h"
#include "lobby/panel_holder.h"
#include "progression/event_mode_panel.h"
#include "progression/event_mode_ranking_item.h"
#include "progression/event_mode_widgets.h"
#include "progression/ranking_packets.h"
#include "tables/text_tables.h"
#include "ui/item_icon.h"
#include "ui/ui_manager.h"

using TBL::Text;

COMPONENT(DeathMatchEventModeUI, BattleEntryPage) {
  FIELDS(TitleText, DescText, BestRankingTitleText, MyWinCountInfoObject, MyWinCountInfoText, RankingListContents,
      EnterBattleOn, DeathMatchTicketOnText, EnterBattleOff, DeathMatchTicketOffText, NoExistRankingListText)
  FIELDS(RewardItemObject_1, RewardItem_1, RewardItemCount_1, RewardItemObject_2, RewardItem_2, RewardItemCount_2)
  OPTIONAL(RewardEffectObject)
  CALLS(OnClickEnterBattle, OnClickBack)
}

void DeathMatchEventModeUI::OnShown() {
  PageUI::OnShown();
  RefreshUI();
}

void DeathMatchEventModeUI::OnFrame() {
  RefreshBattleEnterButtonState();  // the event may begin or end while the page is open
  if (UI().CurrentSceneFadeOutState != SceneFadeOutState::Play) ShowLastBattleRewards();
}

void DeathMatchEventModeUI::SetEventModeInfo(int event_mode_id) {
  const Ref<EventModePanel> events = UI().LobbyEventModePanel;
  const Ref<EventModeItem> item = events ? events->GetEventModeItem(event_mode_id) : nullptr;
  if (!item) return;
  CurrentEventModeItem = item;
  if (const auto info = EventModeManager::Instance().GetEventModeInfo(event_mode_id)) {
    CurrentEventModeInfo = info;
    RefreshUI();
  }
  NetworkVeltrane::SendDeathMatchRankingLoad(/*is_enter=*/true);
}

void DeathMatchEventModeUI::RefreshUI() {
  if (!CurrentEventModeInfo || !CurrentEventModeInfo->EventModeDataTB) return;
  TitleText->text = Text(CurrentEventModeInfo->EventModeDataTB->TitleText);
  DescText->text = Text("EventMode_Deathmatch_Text");
  BestRankingTitleText->text = Text("Deathmatch_Ranking_Title");
  RefreshDeathMatchRankingInfo();
  RefreshRewardItemInfo();
  RefreshBattleEnterButtonState();
}

void DeathMatchEventModeUI::RefreshDeathMatchRankingInfo() {
  if (!CurrentEventModeInfo) return;
  const auto& ranking = CurrentEventModeInfo->DeathMatchRankingList;
  NoExistRankingListText->SetObjectActive(ranking.empty());
  auto& rows = DeathMatchRankingItemList;
  while (rows.size() < ranking.size())
    rows.push_back(PrefabConstData::Make("DeathMatchSlot", *RankingListContents)->Get<EventModeRankingItem>());
  for (size_t i = 0; i < rows.size(); ++i) {
    rows[i]->SetObjectActive(i < ranking.size());
    if (i >= ranking.size()) continue;
    rows[i]->SetRankingUserInfo(ranking[i]);
    rows[i]->Refresh();
  }
}

// ---- the reward for the next win ----

void DeathMatchEventModeUI::RefreshRewardItemInfo() {
  if (!CurrentEventModeInfo) return;
  const int wins = CurrentEventModeInfo->DeathMatchWinCount;
  MyWinCountInfoObject->SetActive(wins > 0);
  if (wins > 0) MyWinCountInfoText->text = engine::Format(Text("Deathmatch_Ranking_Text02"), wins);
  const auto reward = TBL::NextDeathMatchReward(wins);
  if (!reward) return;
  RefreshRewardItemUI(
      *RewardItemObject_1, *RewardItem_1, *RewardItemCount_1, reward->RewardID_0, reward->RewardAmount_0);
  RefreshRewardItemUI(
      *RewardItemObject_2, *RewardItem_2, *RewardItemCount_2, reward->RewardID_1, reward->RewardAmount_1);
}

// Shows a reward, or hides `object` if there is no reward. If the reward is a card pack, pressing the icon opens a
// tooltip.
void DeathMatchEventModeUI::RefreshRewardItemUI(
    SceneObject& object, Picture& icon, Label& count_text, int item_id, int item_count) {
  const bool has_reward = item_id > 0 && item_count > 0;
  object.SetActive(has_reward);
  const auto item = has_reward ? TBL::ITEMDATA_TABLE::FindById(item_id) : nullptr;
  if (!item) return;
  const bool is_card_pack = item->ItemType == UserItemType::CardPack;
  if (const Ref tooltip_icon = icon.object().Get<ItemIcon>(); tooltip_icon && is_card_pack)
    tooltip_icon->SetIcon(item_id, item_count, SpriteAlignment::TopCenter, SpriteAlignment::BottomCenter,
        /*shows_placeholder=*/false, /*is_battle_result_reward=*/false);
  if (const Ref button = icon.object().Get<Button>()) button->SetEnabled(is_card_pack);
  icon.sprite = EventRewardPicture(*item, item_count);
  const Vector2 size = icon.SpriteSize();
  const bool is_wide = size.x > size.y;  // a square would distort a wide picture
  icon.object().rectangle()->SetSize({100, is_wide ? 80.f : 100.f});
  count_text.text = item_count < 2 ? "" : engine::ToText(item_count);
}

// ---- entering a battle, and closing ----

void DeathMatchEventModeUI::RefreshBattleEnterButtonState() {
  const int tickets = User().GetUserTicketItemCount(UserItemType::DeathMatchModeTicket);
  const bool is_running = CurrentEventModeItem && CurrentEventModeItem->EnablePlayEventMode();
  // If the client knows nothing about the event, the player may try to enter, and the server decides.
  const bool can_enter = !CurrentEventModeInfo || (is_running && tickets > 0);
  EnterBattleOn->SetActive(can_enter);
  EnterBattleOff->SetActive(!can_enter);
  (can_enter ? DeathMatchTicketOnText : DeathMatchTicketOffText)->text =
      engine::Format("{0}/{1}", tickets, User().GetMaxUserTicketItemCount(UserItemType::DeathMatchModeTicket));
}

void DeathMatchEventModeUI::OnClickEnterBattle() {
  NetworkVeltrane::SendBattleMatchingEnter(BattleZoneType::DeathMatchMode, 0);
}

void DeathMatchEventModeUI::ShowDeathMatchMatchingUI(BattleZoneType type) {
  LeaveForLobby(Transition::BehindBlack,
      {this, [=] { UI().LobbyUIPanelHolder->DirectSetIndex(PanelHolder::Home, /*keeps_layout=*/false); }},
      {this, [=] { UI().LobbyUIPanelHolder->ShowRunningMatchmaking(type); }});
}

void DeathMatchEventModeUI::OnClickClose(Action<> callback) {
  const auto report_closing = [] { NetworkVeltrane::SendDeathMatchRankingLoad(/*is_enter=*/false); };
  LeaveForLobby(Transition::BehindPicture, report_closing, callback);
}

Vector3 DeathMatchEventModeUI::GetRewardEffectPosition() const {
  return engine::WorldPosition(RewardEffectObject ? *RewardEffectObject : object());
}
