#include "lobby/attendance_check_ui.h"

#include "account/attendance_check_info.h"
#include "account/user_info_manager.h"
#include "core/coroutine_ex.h"
#include "core/prefab_const_data.h"
#include "core/resource_manager.h"
#include "lobby/attendance_reward_item.h"
#include "lobby/panel_holder.h"
#include "tables/text_tables.h"
#include "ui/reward_show.h"
#include "ui/screen_transition.h"
#include "ui/ui_manager.h"

COMPONENT(AttendanceCheckUI, PageUI) {
  FIELDS(DailyObject, ComebackObject, EventObject, SpeechText, RewardItems, RewardNotice, NoticeBG, NoticeText)
  OPTIONAL(EffectObject)
  CALLS(OnClickScreen)
}

static constexpr float MinTouchInterval = 1, BoardChangeDelay = 0.5f;  // seconds
static constexpr float MinNoticeAlpha = 0.3f;
static constexpr float NoticeFadeTime = 1.5f;  // seconds in which the notice fades to MinNoticeAlpha, or back

void AttendanceCheckUI::OnShown() {
  if (ChangeEffect) ChangeEffect->SetActive(false);
  if (transition_) transition_->Completed.Add(on_transition_completed_);
  IsPlayChangeEffect = false;
  IsShow = true;
}

void AttendanceCheckUI::OnHidden() {
  if (transition_) transition_->Completed.Remove(on_transition_completed_);
  CurrentShowInfo = nullptr;
  CurrentOpenType = AttendanceOpenType::None;
  IsShow = false;
}

// If a battle begins while the page is open, the page is destroyed, and CloseUI is never called. So the received
// rewards are added to the account here.
void AttendanceCheckUI::OnDestroyed() {
  // If there are rewards that the player has not received yet, the lobby opens this page again after the battle.
  if (User().IsEnableRecvAttendanceCheckReward()) User().NeedAttendanceCheckReward = true;
  if (!RewardItemList.empty()) User().AddReward(std::exchange(RewardItemList, {}));
}

void AttendanceCheckUI::ShowAttendanceCheckUI(AttendanceOpenType ui_open_type) {
  CurrentOpenType = ui_open_type;
  ProcessNextAttendanceCheckUI();
  RewardItemList.clear();
}

// ---- showing the boards, which list a reward for each day ----

void AttendanceCheckUI::ProcessNextAttendanceCheckUI() {
  const int previous_order = CurrentShowInfo ? CurrentShowInfo->ShowOrder : 0;
  EnableRecvRewardItem = nullptr;
  CurrentTouchType = TouchProcessType::Close;
  CurrentShowInfo = User().GetNextAttendanceCheckRewardInfo(CurrentOpenType, previous_order);
  if (CurrentShowInfo) {
    RefreshAttendanceCheckUI();
    if (CurrentOpenType == AttendanceOpenType::RecvReward ||
        CurrentShowInfo->ShowOrder < User().AttendanceCheckLastOrder)
      CurrentTouchType = TouchProcessType::RecvReward;
  }
  RewardNotice->SetActive(true);
  if (CurrentTouchType == TouchProcessType::Close) NoticeText->text = TBL::Text("Popup_Atten_Common_Text02");
  StartNoticeAlphaEffect();
}

void AttendanceCheckUI::RefreshAttendanceCheckUI() {
  const auto board = TBL::ATTENDANCEDATA_TABLE::FindById(CurrentShowInfo->AttendanceID);
  if (!board) return;
  const AttendanceCheckType type = CurrentShowInfo->AttendanceType;
  DailyObject->SetActive(type == AttendanceCheckType::FirstDaily || type == AttendanceCheckType::Daily);
  ComebackObject->SetActive(type == AttendanceCheckType::Comeback);
  EventObject->SetActive(type == AttendanceCheckType::Event);
  SpeechText->text = TBL::Text(board->PopupTitle);

  const bool can_receive = CurrentShowInfo->IsEnableRecvReward();
  for (int day = 0; day < std::ssize(RewardItems); ++day) {
    const Ref<AttendanceRewardItem> slot = RewardItems[day];
    const auto reward = day < std::ssize(board->AttenRewardID)
                            ? TBL::ATTENDANCEREWARDDATA_TABLE::FindById(board->AttenRewardID[day])
                            : nullptr;
    slot->SetObjectActive(bool(reward));
    const TBL::AttendanceDayState state = TBL::StateOfDay(day, CurrentShowInfo->RewardIndex, can_receive);
    const bool is_known_item = slot->SetRewardItemInfo(day, reward, state == TBL::AttendanceDayState::Taken);
    slot->MarkToday(state == TBL::AttendanceDayState::Today);
    if (is_known_item && state == TBL::AttendanceDayState::Today) EnableRecvRewardItem = slot;
  }
  NoticeText->text =
      TBL::Text(CurrentOpenType == AttendanceOpenType::CheckInfo ? "Popup_Atten_Common_Text03" : board->PopupText,
          "TOUCH TO NEXT");
}

Shared<AttendanceCheckInfo> AttendanceCheckUI::BoardBeingRewarded() const {
  // If CurrentOpenType is RecvReward, the player receives the reward of every board that appears. If it is CheckInfo,
  // the player only receives a reward after touching the page. CurrentTouchType is None from this touch until the next
  // board appears.
  const bool is_receiving =
      CurrentOpenType == AttendanceOpenType::RecvReward || CurrentTouchType == TouchProcessType::None;
  return is_receiving ? CurrentShowInfo : nullptr;
}

// Called when the boards may have changed, for example on a new day. If they have new rewards, the next touch receives
// the first one.
void AttendanceCheckUI::RefreshDailyContent() {
  if (BoardBeingRewarded()) return;  // the player is still receiving older rewards; the new ones follow afterwards
  if (User().IsEnableRecvAttendanceCheckReward()) {
    CurrentOpenType = AttendanceOpenType::RecvReward;
    UI().FadeOutPreviousScreen();
    ProcessNextAttendanceCheckUI();
    return;
  }
  if (!CurrentShowInfo || IsPlayChangeEffect) return;
  const auto& boards = User().DicUserAttendanceCheckInfo;
  const auto current = boards.find(CurrentShowInfo->AttendanceType);
  if (current == boards.end()) return;
  CurrentShowInfo = current->second;
  const std::string notice = NoticeText->text;
  RefreshAttendanceCheckUI();
  // Restores the notice. RefreshAttendanceCheckUI always writes that another board follows, even for the last board.
  NoticeText->text = notice;
}

void AttendanceCheckUI::PlayChangeEffect() {
  if (!EffectObject) {
    ProcessNextAttendanceCheckUI();
    return;
  }
  if (!ChangeEffect) {
    ChangeEffect =
        ResourceManager::Instance().InstantiateAtCenter(PrefabConstData::GetPrefab("MazeTransition"), *EffectObject);
    transition_ = ChangeEffect->GetInChildren<ScreenTransition>();
    on_transition_completed_ = {this, [this] { OnCompleteTransition(); }};
    if (transition_) transition_->Completed.Add(on_transition_completed_);
  }
  if (!transition_) {
    ProcessNextAttendanceCheckUI();
    return;
  }
  IsPlayChangeEffect = true;
  transition_->Cover();
  CoroutineEx::StartWaitThenCallback(*this, transition_->duration + BoardChangeDelay, {this, [this] {
    ProcessNextAttendanceCheckUI();
    transition_->Uncover();
  }});
}

void AttendanceCheckUI::OnCompleteTransition() {
  CoroutineEx::StartWaitThenCallback(*this, BoardChangeDelay, {this, [this] { IsPlayChangeEffect = false; }});
}

void AttendanceCheckUI::StartNoticeAlphaEffect() {
  if (!RewardNotice->active() || !NoticeBG || !NoticeText) return;
  if (AlphaSequence) AlphaSequence->Kill();
  NoticeBG->color = NoticeText->color = Color{};
  AlphaSequence = &Motion::Sequence(this)
                       .Append(Motion::To(*NoticeBG, &Graphic::color, &Color::a, MinNoticeAlpha, NoticeFadeTime))
                       .Join(Motion::To(*NoticeText, &Graphic::color, &Color::a, MinNoticeAlpha, NoticeFadeTime))
                       .Loops(-1, LoopType::Yoyo);
}

void AttendanceCheckUI::HideNotice() {
  if (AlphaSequence) AlphaSequence->Kill();
  RewardNotice->SetActive(false);
}

// ---- touches ----

void AttendanceCheckUI::OnClickScreen() {
  const float now = static_cast<float>(engine::Clock::now);
  if (CurrentTouchType == TouchProcessType::None || IsPlayChangeEffect || now - onLastClickTime < MinTouchInterval)
    return;
  onLastClickTime = now;
  if (CurrentTouchType == TouchProcessType::Close) {
    HideNotice();
    CloseUI();
  } else if (EnableRecvRewardItem) {
    ReceiveReward();
  } else {
    // A reward that can't be shown, such as an unknown item, is marked as received. Otherwise
    // ProcessNextAttendanceCheckUI would show the same board again and again.
    if (CurrentShowInfo->IsEnableRecvReward()) CurrentShowInfo->CompleteReward();
    PlayChangeEffect();
  }
}

void AttendanceCheckUI::ReceiveReward() {
  HideNotice();
  CurrentTouchType = TouchProcessType::None;  // touches are ignored until the next board is shown
  EnableRecvRewardItem->PlayRecvProcess({this, [this] {
    if (!IsShow) return;  // the page was hidden, since the game is being restarted
    if (EnableRecvRewardItem->ItemType() != UserItemType::CardPack) {
      RewardItemRecvComplete();
      return;
    }
    const List<UserItemInfo> contents = CurrentShowInfo->RecvRewardItems;
    // The reward must be marked as received before the pack opens. Otherwise, the player would get it twice if a battle
    // destroys this page meanwhile.
    CurrentShowInfo->CompleteReward();
    NetworkVeltrane::OpenPack(EnableRecvRewardItem->ItemID(), contents, {this, [this] { RewardItemRecvComplete(); }});
  }});
}

void AttendanceCheckUI::RewardItemRecvComplete() {
  if (EnableRecvRewardItem->ItemType() != UserItemType::CardPack)
    RewardItemList.emplace_back(EnableRecvRewardItem->ItemID(), EnableRecvRewardItem->ItemCount());
  CurrentShowInfo->CompleteReward();
  if (!User().GetNextAttendanceCheckRewardInfo(CurrentOpenType, CurrentShowInfo->ShowOrder)) {
    ProcessNextAttendanceCheckUI();  // finds no further board, so the next touch closes the page
    return;
  }
  CoroutineEx::StartWaitThenCallback(*this, BoardChangeDelay, {this, [this] { PlayChangeEffect(); }});
}

void AttendanceCheckUI::CloseUI() {
  const List<UserItemInfo> rewards = std::exchange(RewardItemList, {});
  User().AddReward(rewards);
  // rewardActionList must not be filled earlier: a reward page that opens in front of this page replaces its items.
  UI().rewardActionList.clear();
  for (const UserItemInfo& reward : rewards) UI().rewardActionList.push_back({reward, engine::WorldPosition(object())});
  CloseOverlay();
  if (!rewards.empty()) UI().RewardAction();
  if (UI().LobbyUIPanelHolder) UI().LobbyUIPanelHolder->NeedInviteReminder = true;
}
