#include "lobby/cooperation_ui.h"

#include "account/user_info_manager.h"
#include "app/veltrane_app.h"
#include "core/coroutine_ex.h"
#include "engine/amount.h"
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
#include "ui/item_icon.h"
#include "ui/popup_manager.h"
#include "ui/share.h"
#include "ui/ui_manager.h"

using NetworkVeltrane::C2S_Matching_Enter, NetworkVeltrane::C2S_User_Coop_Reward_Update;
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

static constexpr float CountingTime = 1;
static constexpr float DelayOfChange = 0.25f;

void CooperationUI::OnStart() {
  if (!User().CheckTutorial(TutorialID::CoopUIComplete)) TutorialAgent::Instance().StartCoopUI();
}

void CooperationUI::OnShown() {
  PageUI::OnShown();
  IsShowChangeEffect = User().CooperationClearedRoundChangeValue != 0;
  RefreshUI(false);
}

void CooperationUI::OnFrame() {
  if (UI().CurrentSceneFadeOutState == SceneFadeOutState::Play) return;
  if (std::exchange(IsShowChangeEffect, false))
    CoroutineEx::StartWaitThenCallback(*this, DelayOfChange, {this, [this] { RefreshUI(true); }});
  CheckRewards();
}

void CooperationUI::RefreshUI(bool ProcessUpdateEffect) {
  const int record = User().CurrentCooperationClearedRound;
  RecordRoundText->text = record > 0 ? engine::ToText(record) : "-";
  for (const auto& [constant, name] : {std::pair(&EnableRecvCoopRewardClearRound, "EnableRecvCoopRewardClearRound"),
           std::pair(&MaxCoopTotalClearRound, "MaxCoopTotalClearRound"),
           std::pair(&CoopClearRoundRewardID, "CoopClearRoundRewardID")})
    if (*constant == 0) *constant = VeltraneApp::Instance().GetGameConstantDataIntValue(name);
  if (const auto theme = TBL::COOPTHEMEDATA_TABLE::FindById(User().CurrentCooperationThemeID)) {
    CooperationBannerImage->sprite = theme->CoopBannerID;
    CooperationInfo->string_ID = theme->CoopToolTipID;
  }
  RefreshTries();
  TotalClearRoundText->text = Text("Coop_TotalRound", "클리어 라운드 누적 횟수");

  const int each = EnableRecvCoopRewardClearRound;
  const int most = each > 0 && MaxCoopTotalClearRound > 0 ? MaxCoopTotalClearRound / each : 0;
  TotalClearRoundInfoText->text = Text("Coop_Info_MaxBag", engine::Format("※ 가방은 최대 {0}회까지 누적됩니다.", most));
  ClearRoundRewardItem->SetObjectActive(CoopClearRoundRewardID > 0);
  if (CoopClearRoundRewardID > 0)
    ClearRoundRewardItem->SetIcon(
        CoopClearRoundRewardID, 0, SpriteAlignment::TopLeft, SpriteAlignment::BottomRight, false, false);

  const int change = User().CooperationClearedRoundChangeValue;
  if (ProcessUpdateEffect) User().CooperationClearedRoundChangeValue = 0;
  UpdateTotalClearRoundUI(
      ClampedDifference(User().CurrentTotalCooperationClearedRound, change), ProcessUpdateEffect ? change : 0, most);
}

// Refreshes only the tries, since the gauge may be counting up.
void CooperationUI::RefreshToday() { RefreshTries(); }

void CooperationUI::RefreshTries() {
  COOPTicketCount = User().GetUserTicketItemCount(UserItemType::CoopTicket);
  if (const auto tries = TBL::STRINGTABLEDATA_TABLE::FindById("Coop_TryCount"))
    ChallengeCountText->text = engine::Format(tries->Description, COOPTicketCount);
  for (const Ref<Button>& button : {QuickMatchingBtn, FriendlyMatchingBtn}) button->interactable = COOPTicketCount > 0;
  for (const Ref<Picture>& lock : {QuickMatchingLockImage, FriendlyMatchingLockImage})
    lock->SetObjectActive(COOPTicketCount < 1);
  SeasonPassBuy->SetObjectActive(User().CurSeasonID > 0 && !User().m_bSeasonPass);  // the pass brings more tries
}

// ---- the rounds that fill bags ----

CooperationUI::Progress CooperationUI::ProgressOf(int cleared) const {
  const int each = EnableRecvCoopRewardClearRound;
  if (cleared < 1 || each < 1) return {cleared, 0, 0};
  const int rounds = cleared < MaxCoopTotalClearRound ? cleared % each : each;
  return {rounds, Share(rounds, each), cleared / each};
}

void CooperationUI::ShowBags(int bags, int most) {
  ClearRoundRewardInfoText->text = engine::Format("{0}/{1}", bags, most);
  ClearRoundRewardBtn->SetObjectActive(bags > 0);
}

// The gauge fills the current bag first. If rounds are left over, it goes on with the next bag from the start.
void CooperationUI::UpdateTotalClearRoundUI(int StartClearCount, int ChangeClearCount, int MaxRewardCount) {
  StopCounting();
  const int each = EnableRecvCoopRewardClearRound;
  const int end_count = ClampedSum(StartClearCount, ChangeClearCount);
  const Progress before = ProgressOf(StartClearCount), after = ProgressOf(end_count);
  TotalClearRoundGauge->fill = before.part;
  TotalClearRoundGaugeText->text = engine::Format("{0}/{1}", before.rounds, each);
  ShowBags(before.bags, MaxRewardCount);
  if (ChangeClearCount == 0) return;

  Motion& sequence = Motion::Sequence(this);
  TotalClearRoundUpdateSequence = &sequence;
  if (each >= 1) {
    const float target = before.part + static_cast<float>(ChangeClearCount) / static_cast<float>(each);
    const bool goes_on = target < 0 || target > 1;
    const float end = std::clamp(target, 0.f, 1.f);
    sequence.Append(Motion::To(*TotalClearRoundGauge, &Picture::fill, end, goes_on ? CountingTime / 2 : CountingTime));
    sequence.Append({this, [=, this] {
      if (after.part != end) TotalClearRoundGauge->fill = end == 1 ? 0.f : end == 0 ? 1.f : after.part;
      if (after.bags != before.bags) ShowBags(after.bags, MaxRewardCount);
    }});
    if (goes_on) sequence.Append(Motion::To(*TotalClearRoundGauge, &Picture::fill, after.part, CountingTime / 2));
  }
  UpdateTotalClearRoundInfo(StartClearCount, end_count);
}

void CooperationUI::UpdateTotalClearRoundInfo(int from, int to) {
  const auto show = [this](int rounds) {
    TotalClearRoundGaugeText->text = engine::Format("{0}/{1}", rounds, EnableRecvCoopRewardClearRound);
  };
  counting_ = &Motion::Run(this, CountingTime, [=, this](float t) {
    const int cleared = engine::Mix(from, to, t);
    show(EnableRecvCoopRewardClearRound >= 1 ? cleared % EnableRecvCoopRewardClearRound : cleared);
  }).Eased(Ease::Linear);
  counting_->OnComplete = {this, [=, this] { show(ProgressOf(to).rounds); }};
}

void CooperationUI::StopCounting() {
  for (const Ref<Motion>& motion : {TotalClearRoundUpdateSequence, counting_})
    if (motion) motion->Kill();
}

void CooperationUI::OnClickRecvClearReward() {
  if (TotalClearRoundUpdateSequence && TotalClearRoundUpdateSequence->IsPlaying())
    return Popups().Refuse(Text("PVP_Alert_CoolTime", "잠시후에 다시 시도하세요."));
  const int each = EnableRecvCoopRewardClearRound;
  if (each > 0 && User().CurrentTotalCooperationClearedRound >= each &&
      Network().PassGate<C2S_User_Coop_Reward_Update>())
    NetworkVeltrane::SendRequestCoopReward();
}

// ---- entering a battle ----

bool CooperationUI::HasTicket() const {
  if (COOPTicketCount > 0) return true;
  Popups().Refuse(Text("COOP_Alert_NotEnoughTicket", "<color=#FF9B3A>더이상 협동전에 참여할 수 없습니다</color>"));
  return false;
}

void CooperationUI::OnClickQuickMatching() {
  if (HasTicket() && Network().PassGate<C2S_Matching_Enter>())
    NetworkVeltrane::SendBattleMatchingEnter(BattleZoneType::Coop_Matching, 0);
}

void CooperationUI::OnClickJoinPlay() {
  if (!HasTicket()) return;
  const auto popup = FriendlyMatchingPopup::ShowFriendlyMatchingPopup(BattleZoneType::Coop_Friendly);
  CooperationFriendlyMatchingPopup = popup;
  if (popup) popup->SetCanvas(*object().Get<Canvas>());
}

static bool IsOpen(const Ref<FriendlyMatchingPopup>& room) { return room && room->IsOpen(); }

void CooperationUI::SetCreateFriendlyMatchingRoomID(int RoomID) {
  if (IsOpen(CooperationFriendlyMatchingPopup)) CooperationFriendlyMatchingPopup->SetCreateMatchRoom(RoomID);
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
  LeaveForLobby(Change::BehindBlack, nullptr, {this, [type] { UI().LobbyUIPanelHolder->ContinueMatching(type); }});
}

// ---- leaving the page ----

Vector3 CooperationUI::GetRewardEffectPosition() const {
  return engine::WorldPosition(RewardEffectObject ? *RewardEffectObject : object());
}

void CooperationUI::OnClickClose(Action<> CallBack) {
  StopCounting();
  LeaveForLobby(Change::BehindPicture, nullptr, CallBack);
}

void CooperationUI::OnClickNolloPass() {
  if (!User().m_bSeasonPass)
    SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(UserItemType::SeasonPassTicket, true, nullptr);
}
