#include "progression/sub_mission_slot.h"

#include "account/sub_mission_info.h"
#include "account/user_info_manager.h"
#include "engine/format.h"
#include "lobby/game_option.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/lobby_menu.h"
#include "lobby/panel_holder.h"
#include "progression/guide_mission_ui.h"
#include "progression/mission_packets.h"
#include "progression/mission_popups.h"
#include "shop/shop_manager.h"
#include "shop/shop_page.h"
#include "shop/shop_product_group_item.h"
#include "tables/mission_tables.h"
#include "tables/text_tables.h"
#include "ui/filled_fraction.h"
#include "ui/item_icon.h"
#include "ui/ui_manager.h"

COMPONENT(SubMissionSlot, Component) {
  FIELDS(RewardReciveOn, ReceiveComplete, Active, Clear, Close, infoUI, UpArrow, BonusType, NormalType, BounusMark,
      ActiveEffect, Gauge, GaugeObj, DirectBtn, tipBtn, GaugeText, Title, Dec, itemIcon)
  CALLS(OnClickReward, OnClickTip, ShortCut)
}

static void ShowText(const Ref<Label>& label, const std::string& text) {
  label->text = text;
  label->SetObjectActive(!text.empty());
}

// ---- showing a step of a guide mission ----

void SubMissionSlot::SetSlot(int sub_mission_id, Shared<SubMissionInfo> info, bool is_last) {
  const auto row = TBL::SUBMISSIONDATA_TABLE::FindById(sub_mission_id);
  if (!info || !row) {
    ShowStep(sub_mission_id, State::Locked, 0, is_last);
    return;
  }
  State state = info->completeCount < TBL::MissionGoal(*row) ? State::Active : State::Complete;
  if (info->isGetReward) state = State::Rewarded;
  ShowStep(sub_mission_id, state, info->completeCount, is_last);
}

void SubMissionSlot::ShowStep(int id, State state, int count, bool is_last) {
  const auto row = TBL::SUBMISSIONDATA_TABLE::FindById(id);
  if (!row) return;
  const bool has_begun = state != State::Locked, is_active = state == State::Active;
  subMissionID = id;
  shortCut = row->Shortcut;
  SetObjectActive(true);
  UpArrow->SetActive(!is_last);
  itemIcon->SetIcon(row->RewardItemID, row->RewardItemAmount, SpriteAlignment::TopLeft, SpriteAlignment::BottomLeft,
      /*shows_placeholder=*/false, /*is_battle_result_reward=*/false);
  BonusType->SetActive(row->AddReward);
  NormalType->SetActive(!row->AddReward);
  BounusMark->SetActive(row->AddReward);

  Close->SetActive(!has_begun);
  infoUI->SetActive(has_begun);
  Active->SetActive(is_active);
  Clear->SetActive(has_begun && !is_active);
  RewardReciveOn->SetActive(state == State::Complete);
  ReceiveComplete->SetActive(state == State::Rewarded);
  DirectBtn->SetObjectActive(is_active && shortCut != E_SHORTCUT::None);
  tipBtn->SetObjectActive(has_begun && !row->SubTipHelpImagePath.empty());
  GaugeObj->SetActive(row->ShowGaugeBar && (is_active || state == State::Complete));
  const int shown_count = is_active ? count : row->MissionCount;
  ShowFraction(*Gauge, *GaugeText, shown_count, row->MissionCount);
  ShowText(Title, TBL::Text(row->SubTitleText));
  ShowText(Dec, engine::Format(TBL::Text(row->SubInfoText), row->MissionCount));
}

// ---- buttons ----

void SubMissionSlot::OnClickReward() {
  const auto step = First(User().subMissionList, &SubMissionInfo::subMissionID, subMissionID);
  if (!ReceiveComplete->active() && step && !step->isGetReward) NetworkVeltrane::SendSubMissionReward(subMissionID);
}

void SubMissionSlot::OnClickTip() {
  if (const auto row = TBL::SUBMISSIONDATA_TABLE::FindById(subMissionID))
    GuideMissionPopup::ShowGuideMissionPopup(row->SubTipHelpImagePath);
}

// Opens the page to which the shortcut leads. Must be called in the lobby.
static void OpenShortcut(E_SHORTCUT shortcut) {
  PanelHolder& lobby = *UI().LobbyUIPanelHolder;
  const auto open_deck = [&]() -> LobbyDeckInfo& {
    lobby.OnClick(PanelHolder::Deck);
    return *UI().lobbyDeckInfo;
  };
  const auto open_shop = [&]() -> ShopPage& {
    lobby.OnClick(PanelHolder::Shop);
    return *ShopManager::Instance().shopPage;
  };
  switch (shortcut) {
    case E_SHORTCUT::Shortcut_Maze: lobby.OnClickMazeBattle(); return;
    case E_SHORTCUT::Shortcut_Coop: lobby.OnClickCooperation(); return;
    case E_SHORTCUT::Shortcut_Deck: lobby.OnClick(PanelHolder::Deck); return;
    case E_SHORTCUT::Shortcut_SoulStone: open_deck().OnClickMastery(); return;
    case E_SHORTCUT::Shortcut_Emoticon: open_deck().ClickEmoticon(); return;
    case E_SHORTCUT::Shortcut_Avatar: open_deck().ClickNollo(); return;
    case E_SHORTCUT::Shortcut_Shop: open_shop().scrollRect->SetVerticalPosition(1); return;
    case E_SHORTCUT::Shortcut_BonusShop: {
      ShopPage& page = open_shop();
      page.SetSelectUI(&page.BonusShopItem->object());
      return;
    }
    case E_SHORTCUT::Shortcut_Quest: lobby.OnClickQuest(); return;
    case E_SHORTCUT::Shortcut_Profile: lobby.OnClickProfile(); return;
    case E_SHORTCUT::Shortcut_Ranking: lobby.menu->OnClickRanking(); return;
    case E_SHORTCUT::Shortcut_Setting: lobby.menu->OnClickSetting(); return;
    case E_SHORTCUT::Shortcut_Setting_Account: UI().ShowGameOptionUI(GameOptionTab::Auth); return;
    case E_SHORTCUT::Shortcut_Class: lobby.OnClickClassProgress(); return;
    case E_SHORTCUT::Shortcut_Event: lobby.OnClick(PanelHolder::Events); return;
    case E_SHORTCUT::Shortcut_Season: lobby.OnClickSeasonPass(); return;
    case E_SHORTCUT::Shortcut_Mail: lobby.OnClickMail(); return;
    case E_SHORTCUT::Shortcut_History: lobby.menu->OnClickBattleRecord(); return;
    default: return;  // Shortcut_Lobby needs no action, since the lobby is already open
  }
}

void SubMissionSlot::ShortCut() {
  if (shortCut <= E_SHORTCUT::None || shortCut > E_SHORTCUT::Shortcut_History) return;
  UI().guideMissionUI->OnClickClose({&UI(), [shortcut = shortCut] { OpenShortcut(shortcut); }});
}
