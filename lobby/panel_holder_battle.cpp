// The buttons that lead from the lobby into battles.
#include "account/card_pack_info.h"
#include "account/user_info_manager.h"
#include "app/scene_change_manager.h"
#include "engine/format.h"
#include "lobby/matching_packets.h"
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "progression/event_mode_manager.h"
#include "progression/maze.h"
#include "shop/card_pack_popup.h"
#include "tables/mode_tables.h"
#include "tables/text_tables.h"
#include "ui/common_popup.h"
#include "ui/countdown.h"
#include "ui/popup_manager.h"
#include "ui/ui_manager.h"

void PanelHolder::StartPracticeMatch() {
  Network().SetBattleZoneType(BattleZoneType::PVP_Matching);
  SceneChangeManager::Instance().LoadScene(SceneChangeManager::SceneName_Battle, "MazeMap_01");
}

void PanelHolder::OnClickPVPBattle() {
  if (UI().IsTutorial) {
    StartPracticeMatch();
    return;
  }
  if (isDrag || IsShowMatchingEffect) return;
  const Action<> search_duel = [] {
    NetworkVeltrane::SendBattleMatchingEnter(BattleZoneType::PVP_Matching, /*room_number=*/0);
  };
  if (User().GetValidCardPackCount() < UserInfoContents::MAX_CARDPACK_SLOTCOUNT) {
    search_duel();
    return;
  }
  CommonPopup::ShowCommonPopup(TBL::Text("Popup_Warning_Withdrawal_Title"), TBL::Text("Popup_BagSlot_Info_FullSlot"),
      TBL::Text("Button_Yes"), TBL::Text("Button_No"), search_duel, nullptr);
}

// ---- the panel of modes ----

void PanelHolder::OnClickMode() {
  ModeUI->SetActive(true);
  RefreshModeUI();
}

// Shows the number of tries that are left today, or the time until the player gets new tries.
static void ShowTries(const Ref<Label>& label, UserItemType ticket, const std::string& format) {
  if (!label) return;
  Countdown::Stop(label->object());
  if (const int tries = User().GetUserTicketItemCount(ticket); tries > 0) {
    label->text = engine::Format(format, tries, User().GetMaxUserTicketItemCount(ticket));
    return;
  }
  const Action<> show_time_left{label, [label, ticket] {
    label->text = engine::Format(TBL::Text("Popup_Quest_ResetTime"), User().GetUserTicketResetRemainTimeInfo(ticket));
  }};
  Countdown::Start(label->object(), User().GetUserTicketResetTime(ticket),
      /*tick=*/{label, [show_time_left](TimeSpan) { show_time_left(); }}, /*finished=*/show_time_left);
}

void PanelHolder::RefreshModeUI() {
  ShowTries(Maze_InfoText, UserItemType::PVETicket, "<color=#FFD400>{0}/{1}</color>");
  ShowTries(COOP_InfoText, UserItemType::CoopTicket, TBL::Text("Popup_Mode_Coop_TryCount"));
  for (const Ref<Picture>& block : {Maze_Block, COOP_Block})
    if (block) block->SetObjectActive(false);
}

void PanelHolder::CloseEtcLobbyUI() {
  ModeUI->SetActive(false);
  if (const Ref<CardPackPopup> popup = CardPackPopup::GetPopup(); popup && popup->object().active())
    popup->OnClick_Close();
}

static bool IsUnlocked(const Ref<Picture>& block) { return block && !block->object().active(); }

void PanelHolder::OnClickMazeBattle() {
  if (!isDrag && IsUnlocked(Maze_Block)) OpenMazeUI();
}

void PanelHolder::OpenMazeUI() {
  const auto open = [] { UI().SetMazeUI(/*hides_lobby=*/true); };
  const auto select_stage = [] {
    if (const auto maze = UI().MazeUI) maze->SelectFirstSlot();
  };
  UI().UIChangeEffect(open, select_stage, /*play_transition_effect=*/true);
}

void PanelHolder::OnClickCooperation() {
  if (!IsUnlocked(COOP_Block)) return;
  const auto open = [] { UI().SetCooperationUI(/*hides_lobby=*/true); };
  UI().UIChangeEffect(open, nullptr, /*play_transition_effect=*/true);
}

void PanelHolder::OnClickDeathMatchEventMode() {
  if (!IsUnlocked(COOP_Block)) return;  // the death match is unlocked together with co-op
  const auto open = [] { UI().SetDeathMatchEventModeUI(Network().EnteredEventModeID, /*hides_lobby=*/true); };
  UI().UIChangeEffect(open, nullptr, /*play_transition_effect=*/true);
}

// The player can't open FriendlyMatchingPopup during matchmaking, since closing it would end the matchmaking.
void PanelHolder::OnClickFriendly() {
  if (!IsMatchmaking()) UI().SetFriendlyMatchingPopup();
}

// ---- event modes ----

void PanelHolder::ShowRandomDeckModePopup(bool is_shown, Shared<EventModeGameInfo> event_mode) {
  RandomDeckModeUI->SetActive(is_shown);
  IsRandomDeck_MirrorMode = is_shown && event_mode && event_mode->EventMode_Type == EventModeType::MirrorMode;
  if (!is_shown || !event_mode) return;
  const auto row = event_mode->EventModeDataTB;
  RandomDeckModeTitle->text = row ? TBL::Text(row->TitleText) : "";
  RandomDeckModeBanner->sprite =
      IsRandomDeck_MirrorMode ? "ImageResource/EventMode/img_popup_02" : "ImageResource/EventMode/img_popup_01";
  RandomDeckModeDesc->text =
      TBL::Text(IsRandomDeck_MirrorMode ? "EventMode_MirrorMode_Text01" : "EventMode_RandomMode_Text01");
}

void PanelHolder::OnClickRandomDeckBattleEnter() {
  const BattleZoneType type = IsRandomDeck_MirrorMode ? BattleZoneType::MirrorMode : BattleZoneType::RandomDeckMode;
  ShowRandomDeckModePopup(/*is_shown=*/false, nullptr);
  const auto mode = EventModeManager::Instance().GetEventModeInfo(Network().EnteredEventModeID);
  if (mode && mode->EventMode_State() == EventModeState::End) {
    Popups().ShowRefusal(TBL::Text("EventMode_End"));
    return;
  }
  NetworkVeltrane::SendBattleMatchingEnter(type, /*room_number=*/0);
}
