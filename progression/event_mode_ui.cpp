#include "progression/event_mode_ui.h"

#include "account/user_info_manager.h"
#include "core/prefab_const_data.h"
#include "engine/format.h"
#include "lobby/matching_packets.h"
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "progression/event_mode_panel.h"
#include "progression/event_mode_widgets.h"
#include "protocol/battle_zone_generated.h"
#include "tables/text_tables.h"
#include "ui/item_icon.h"
#include "ui/ui_manager.h"

COMPONENT(EventModeUI, BattleEntryPage) {
  FIELDS(InfoObject, TitleText, CountText, LevelTitleText, LevelEffectDescText, DeckCardGroupTransform,
      RewardScrollRect, ClearObject, EnterBattleOff)
  CALLS(OnClickEnterBattle, OnClickBack, OnClickDeckChange)
}

using TBL::Text;

void EventModeUI::OnShown() {
  PageUI::OnShown();
  RefreshUI();
}

// Updates the button in each frame, since the event may begin or end while the page is open.
void EventModeUI::OnFrame() { RefreshBattleEnterButtonState(); }

void EventModeUI::SetEventModeInfo(int event_mode_id) {
  const Ref<EventModePanel> panel = UI().LobbyEventModePanel;
  CurrentEventModeItem = panel ? panel->GetEventModeItem(event_mode_id) : nullptr;
  if (!CurrentEventModeItem) return;
  CurrentEventModeInfo = CurrentEventModeItem->CurEventModeInfo;
  RefreshUI();
}

void EventModeUI::RefreshUI() {
  if (!CurrentEventModeInfo) return;
  const EventModeGameInfo& mode = *CurrentEventModeInfo;
  InfoObject->string_ID = mode.EventModeDataTB->PlusText;
  TitleText->text = Text(mode.EventModeDataTB->TitleText);
  const int index = mode.GetCurrentAIEventModeLevelIndex();
  CurrentLevelID = mode.GetAIEventModeLevelID(index);
  if (const auto level = TBL::EVENTMODEAIDATA_TABLE::FindById(CurrentLevelID)) {
    LevelTitleText->text = engine::Format("LV {0} {1}", index + 1, level->EventAI_Name);
    LevelEffectDescText->text = Text(level->EventAIBuffText);
  }
  RefreshEnemyDeckCard(CurrentLevelID);
  RefreshClearReward();
  ClearObject->SetActive(mode.IsAllClearAIEventModeLevel());
  RefreshTicketInfo();
}

void EventModeUI::RefreshTicketInfo() {
  CountText->text = CurrentEventModeInfo ? CurrentEventModeInfo->GetEventModeTicketString() : "";
  RefreshBattleEnterButtonState();
}

void EventModeUI::RefreshBattleEnterButtonState() {
  const auto& mode = CurrentEventModeInfo;
  EnterBattleOff->SetActive(mode && (mode->IsAllClearAIEventModeLevel() || !mode->CanBePlayed()));
}

// ---- the opponent ----

void EventModeUI::RefreshEnemyDeckCard(int level_id) {
  const auto level = TBL::EVENTMODEAIDATA_TABLE::FindById(level_id);
  if (!level) return;
  for (int i = 0; const auto& [card, card_level] : TBL::DeckOf(*level)) AddEnemyDeckCard(i++, card, card_level);
}

void EventModeUI::AddEnemyDeckCard(int index, int card_id, int card_level) {
  Ref<EventModeCard> card = First(DeckCardList, &EventModeCard::SlotIndex, index);
  if (!card) {
    const Ref<SceneObject> new_object = PrefabConstData::Make("EventmodeCard", *DeckCardGroupTransform);
    if (!new_object) return;
    card = DeckCardList.emplace_back(new_object->Get<EventModeCard>());
  }
  card->SetCard(index, card_id, card_level);
}

// ---- the rewards ----

void EventModeUI::RefreshClearReward() {
  const List<int>& levels = CurrentEventModeInfo->AIEventModeLevelInfos;
  for (size_t i = 0; i < levels.size(); ++i) {
    if (i == RewardItemList.size()) {
      const Ref<SceneObject> new_object =
          PrefabConstData::Make("Eventmode_Recevie", RewardScrollRect->content->object());
      if (!new_object) break;
      RewardItemList.push_back(new_object->Get<EventModeRewardItem>());
    }
    RewardItemList[i]->SetRewardItemInfo(static_cast<int>(i), levels[i]);
  }
  for (size_t i = 0; i < RewardItemList.size(); ++i) RewardItemList[i]->SetObjectActive(i < levels.size());
  engine::Arrange(RewardScrollRect->content->object());
  SetCurrentRewardItemToCenter(CurrentEventModeInfo->GetCurrentAIEventModeLevelIndex());
}

void EventModeUI::SetCurrentRewardItemToCenter(int index) {
  // The rewards up to LastIndexAtStart are all visible at the start of the row, so the row is scrolled there for them.
  // For those from FirstIndexAtEnd on, it is scrolled to its end.
  static constexpr int LastIndexAtStart = 4, FirstIndexAtEnd = 9;
  const Ref<EventModeRewardItem> reward = First(RewardItemList, &EventModeRewardItem::LevelIndex, index);
  if (!reward) return;
  if (index <= LastIndexAtStart || index >= FirstIndexAtEnd) {
    RewardScrollRect->SetHorizontalPosition(index <= LastIndexAtStart ? 0 : 1);
    return;
  }
  SceneObject& content = RewardScrollRect->content->object();
  const engine::Rect row = content.rectangle()->rect();
  const float view_width = RewardScrollRect->object().rectangle()->rect().width;
  const float reward_x = engine::LocalPoint(content, engine::WorldPosition(reward->object())).x - row.x;
  RewardScrollRect->SetHorizontalPosition((reward_x - view_width / 2) / (row.width - view_width));
}

Vector3 EventModeUI::GetRewardStartPosition() const {
  return engine::WorldPosition(RewardScrollRect ? RewardScrollRect->object() : object());
}

// ---- leaving the page ----

void EventModeUI::OnClickEnterBattle() {
  if (CurrentLevelID > 0 && CurrentEventModeItem && CurrentEventModeItem->EnablePlayEventMode())
    NetworkVeltrane::CreateBattleZone(BattleZoneType::AIEventMode, CurrentLevelID);
}

void EventModeUI::OnClickClose(Action<> callback) { LeaveForLobby(Transition::BehindPicture, nullptr, callback); }

void EventModeUI::OnClickDeckChange() {
  LeaveForLobby(Transition::BehindPicture, nullptr,
      {UI().LobbyUIPanelHolder, [] { UI().LobbyUIPanelHolder->OnClick(PanelHolder::Deck, /*skips_motion=*/true); }});
}
