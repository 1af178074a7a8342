#include "lobby/cooperation_ui.h"

#include "account/user_info_manager.h"
#include "app/veltrane_app.h"
#include "core/coroutine_ex.h"
#include "engine/clamped_int.h"
#include "engine/format.h"
#include "lobby/friendly_matching_popup.h"
#include "lobby/matching_packets.h"
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "progression/mode_packets.h"
#include "shop/send_shop_buy_game_money_popup.h"
#include "tables/mode_tables.h"
#include "tables/text_tables.h"
#include "tutorial/tutorial_agent.h"
#include "ui/filled_fraction.h"
#include "ui/item_icon.h"
#include "ui/popup_manager.h"
#include "ui/ui_manager.h"

using NetworkVeltrane::NetworkManager, TBL::Text;

COMPONENT(CooperationUI, BattleEntryPage) {
  FIELDS(CooperationBannerImage, ChallengeCountText, CooperationInfo, RecordRoundText, TotalClearRoundText)
  FIELDS(TotalClearRoundGauge, TotalClearRoundGaugeText, TotalClearRoundInfoText, ClearRoundRewardItem)
  FIELDS(ClearRoundRewardInfoText, QuickMatchingBtn, QuickMatchingLockImage, FriendlyMatchingBtn)
  FIELDS(FriendlyMatchingLockImage, ClearRoundRewardBtn, SeasonPassBuy)
  OPTIONAL(RewardEffectObject)
  CALLS(OnClickQuickMatching, OnClickJoinPlay, OnClickRecvClearReward, OnClickLobby, OnClickNolloPass)
}
COMPONENT(CoopRewardItem, Component) { FIELDS(Block, RecvRewardCheck, RoundText, RewardItemIcon) }

static constexpr float GaugeTime = 1, GaugeDelay = 0.25f;  // seconds

void CooperationUI::OnStart() {
  if (!User().CheckTutorial(TutorialID::CoopUIComplete)) TutorialAgent::Instance().StartCoopUI();
}

void CooperationUI::OnShown() {
  PageUI::OnShown();
  IsShowChangeEffect = User().CooperationClearedRoundChangeValue != 0;
  RefreshUI(/*process_update_effect=*/false);
}

void CooperationUI::OnFrame() {
  if (UI().CurrentSceneFadeOutState == SceneFadeOutState::Play) return;
  if (std::exchange(IsShowChangeEffect, false))
    CoroutineEx::StartWaitThenCallback(
        *this, GaugeDelay, {this, [this] { RefreshUI(/*process_update_effect=*/true); }});
  ShowLastBattleRewards();
}

void CooperationUI::RefreshUI(bool process_update_effect) {
  const int record = User().CurrentCooperationClearedRound;
  RecordRoundText->text = record > 0 ? engine::ToText(record) : "-";
  const auto load_constant = [](int& value, const char* name) {
    if (value == 0) value = VeltraneApp::Instance().GetGameConstantDataIntValue(name);
  };
  load_constant(EnableRecvCoopRewardClearRound, "EnableRecvCoopRewardClearRound");
  load_constant(MaxCoopTotalClearRound, "MaxCoopTotalClearRound");
  load_constant(CoopClearRoundRewardID, "CoopClearRoundRewardID");
  if (const auto theme = TBL::COOPTHEMEDATA_TABLE::FindById(User().CurrentCooperationThemeID)) {
    CooperationBannerImage->sprite = theme->CoopBannerID;
    CooperationInfo->string_ID = theme->CoopToolTipID;
  }
  RefreshTries();
  TotalClearRoundText->text = Text("Coop_TotalRound");

  const int rounds_per_pack = EnableRecvCoopRewardClearRound;
  const int max_packs =
      rounds_per_pack > 0 && MaxCoopTotalClearRound > 0 ? MaxCoopTotalClearRound / rounds_per_pack : 0;
  TotalClearRoundInfoText->text =
      Text("Coop_Info_MaxBag", engine::Format("※ 가방은 최대 {0}회까지 누적됩니다.", max_packs));
  ClearRoundRewardItem->SetObjectActive(CoopClearRoundRewardID > 0);
  if (CoopClearRoundRewardID > 0)
    ClearRoundRewardItem->SetIcon(CoopClearRoundRewardID, 0, SpriteAlignment::TopLeft, SpriteAlignment::BottomRight,
        /*shows_placeholder=*/false, /*is_battle_result_reward=*/false);

  const int round_change = User().CooperationClearedRoundChangeValue;
  if (process_update_effect) User().CooperationClearedRoundChangeValue = 0;
  UpdateTotalClearRoundUI(ClampedDifference(User().CurrentTotalCooperationClearedRound, round_change),
      process_update_effect ? round_change : 0, max_packs);
}

// Doesn't call RefreshUI, since that would stop the animation of the gauge.
void CooperationUI::RefreshDailyContent() { RefreshTries(); }

void CooperationUI::RefreshTries() {
  COOPTicketCount = User().GetUserTicketItemCount(UserItemType::CoopTicket);
  if (const auto tries_text = TBL::STRINGTABLEDATA_TABLE::FindById("Coop_TryCount"))
    ChallengeCountText->text = engine::Format(tries_text->Description, COOPTicketCount);
  for (const Ref<Button>& button : {QuickMatchingBtn, FriendlyMatchingBtn}) button->interactable = COOPTicketCount > 0;
  for (const Ref<Picture>& lock : {QuickMatchingLockImage, FriendlyMatchingLockImage})
    lock->SetObjectActive(COOPTicketCount < 1);
  // The season pass gives more tries, so players who don't have it can buy it here.
  SeasonPassBuy->SetObjectActive(User().CurSeasonID > 0 && !User().m_bSeasonPass);
}

void CooperationUI::OnClickNolloPass() {
  if (User().m_bSeasonPass) return;
  SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(
      UserItemType::SeasonPassTicket, /*mentions_shortage=*/true, nullptr);
}

Vector3 CooperationUI::GetRewardEffectPosition() const {
  return engine::WorldPosition(RewardEffectObject ? *RewardEffectObject : object());
}

// ---- card packs for cleared rounds ----

CooperationUI::Progress CooperationUI::ProgressOf(int cleared_rounds) const {
  const int rounds_per_pack = EnableRecvCoopRewardClearRound;
  if (cleared_rounds < 1 || rounds_per_pack < 1) return {cleared_rounds, 0, 0};
  // When MaxCoopTotalClearRound is reached, the gauge stays full instead of starting again at 0.
  const int rounds = cleared_rounds < MaxCoopTotalClearRound ? cleared_rounds % rounds_per_pack : rounds_per_pack;
  return {rounds, FilledFraction(rounds, rounds_per_pack), cleared_rounds / rounds_per_pack};
}

void CooperationUI::ShowPacks(int packs, int max_packs) {
  ClearRoundRewardInfoText->text = engine::Format("{0}/{1}", packs, max_packs);
  ClearRoundRewardBtn->SetObjectActive(packs > 0);
}

// The gauge shows the cleared rounds that count towards the next card pack. When it is full, the player has earned the
// pack, and the gauge starts again at 0.
void CooperationUI::UpdateTotalClearRoundUI(int old_rounds, int round_change, int max_packs) {
  StopCounting();
  const int rounds_per_pack = EnableRecvCoopRewardClearRound;
  const int total_rounds = ClampedSum(old_rounds, round_change);
  const Progress old_progress = ProgressOf(old_rounds), new_progress = ProgressOf(total_rounds);
  TotalClearRoundGauge->fill = old_progress.gauge;
  TotalClearRoundGaugeText->text = engine::Format("{0}/{1}", old_progress.rounds, rounds_per_pack);
  ShowPacks(old_progress.packs, max_packs);
  if (round_change == 0) return;

  Motion& sequence = Motion::Sequence(this);
  TotalClearRoundUpdateSequence = &sequence;
  if (rounds_per_pack >= 1) {
    const float target = old_progress.gauge + static_cast<float>(round_change) / static_cast<float>(rounds_per_pack);
    const bool leaves_gauge = target < 0 || target > 1;
    const float first_target = std::clamp(target, 0.f, 1.f);
    // If the change goes beyond one end of the gauge, the gauge moves to this end, jumps to the other end, and moves on
    // to the new value. If the new value is the end that the gauge reaches first, the gauge stays there. For example,
    // it stays full when MaxCoopTotalClearRound is reached.
    const bool jumps_to_other_end = leaves_gauge && new_progress.gauge != first_target;
    const float next_start = jumps_to_other_end ? 1 - first_target : new_progress.gauge;
    sequence.Append(
        Motion::To(*TotalClearRoundGauge, &Picture::fill, first_target, leaves_gauge ? GaugeTime / 2 : GaugeTime));
    sequence.Append({this, [=, this] {
      TotalClearRoundGauge->fill = next_start;
      ShowPacks(new_progress.packs, max_packs);
    }});
    if (leaves_gauge)
      sequence.Append(Motion::To(*TotalClearRoundGauge, &Picture::fill, new_progress.gauge, GaugeTime / 2));
  }
  UpdateTotalClearRoundInfo(old_rounds, total_rounds);
}

void CooperationUI::UpdateTotalClearRoundInfo(int old_rounds, int total_rounds) {
  const auto show_rounds = [this](int rounds) {
    TotalClearRoundGaugeText->text = engine::Format("{0}/{1}", rounds, EnableRecvCoopRewardClearRound);
  };
  number_motion_ = &Motion::Run(this, GaugeTime, [=, this](float t) {
    const int cleared = engine::Mix(old_rounds, total_rounds, t);
    show_rounds(EnableRecvCoopRewardClearRound >= 1 ? cleared % EnableRecvCoopRewardClearRound : cleared);
  }).Eased(Ease::Linear);
  number_motion_->OnComplete = {this, [=, this] { show_rounds(ProgressOf(total_rounds).rounds); }};
}

void CooperationUI::StopCounting() {
  for (const Ref<Motion>& motion : {TotalClearRoundUpdateSequence, number_motion_})
    if (motion) motion->Kill();
}

void CooperationUI::OnClickRecvClearReward() {
  if (TotalClearRoundUpdateSequence && TotalClearRoundUpdateSequence->IsPlaying()) {
    Popups().ShowRefusal(Text("PVP_Alert_CoolTime", "잠시후에 다시 시도하세요."));
    return;
  }
  const int rounds_per_pack = EnableRecvCoopRewardClearRound;
  if (rounds_per_pack > 0 && User().CurrentTotalCooperationClearedRound >= rounds_per_pack)
    NetworkVeltrane::SendRequestCoopReward();
}

// ---- entering a battle ----

bool CooperationUI::HasTicketOrShowsRefusal() const {
  if (COOPTicketCount > 0) return true;
  Popups().ShowRefusal(Text("COOP_Alert_NotEnoughTicket"));
  return false;
}

void CooperationUI::OnClickQuickMatching() {
  if (HasTicketOrShowsRefusal()) NetworkVeltrane::SendBattleMatchingEnter(BattleZoneType::Coop_Matching, 0);
}

// The player can't open FriendlyMatchingPopup during matchmaking, since closing it would end the matchmaking.
void CooperationUI::OnClickJoinPlay() {
  if (!HasTicketOrShowsRefusal() || UI().LobbyUIPanelHolder->IsMatchmaking()) return;
  const auto popup = FriendlyMatchingPopup::ShowFriendlyMatchingPopup(BattleZoneType::Coop_Friendly);
  CooperationFriendlyMatchingPopup = popup;
  if (popup) popup->SetCanvas(*object().Get<Canvas>());
}

static bool IsOpen(const Ref<FriendlyMatchingPopup>& popup) { return popup && popup->IsOpen(); }

void CooperationUI::SetCreateFriendlyMatchingRoomID(int room_id) {
  if (IsOpen(CooperationFriendlyMatchingPopup)) CooperationFriendlyMatchingPopup->SetCreateMatchRoom(room_id);
}
void CooperationUI::SetFriendlyMatchingExit() {
  if (IsOpen(CooperationFriendlyMatchingPopup))
    CooperationFriendlyMatchingPopup->RecvCancelMatching(BattleZoneType::Coop_Friendly);
}
void CooperationUI::SetFriendlyMatchingComplete() {
  if (IsOpen(CooperationFriendlyMatchingPopup)) CooperationFriendlyMatchingPopup->SetMatchingComplete();
}

void CooperationUI::ShowCooperationMatchingUI(BattleZoneType type) {
  StopCounting();
  LeaveForLobby(
      Transition::BehindBlack, nullptr, {this, [type] { UI().LobbyUIPanelHolder->ShowRunningMatchmaking(type); }});
}

// ---- leaving the page ----

void CooperationUI::OnClickClose(Action<> callback) {
  StopCounting();
  LeaveForLobby(Transition::BehindPicture, nullptr, callback);
}
