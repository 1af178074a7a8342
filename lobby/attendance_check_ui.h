#pragma once
#include "account/user_item_info.h"
#include "engine/motion.h"
#include "ui/daily_content.h"
#include "ui/page_ui.h"

class AttendanceRewardItem;
class ScreenTransition;
enum class AttendanceOpenType;
struct AttendanceCheckInfo;

// Shows the boards of the attendance events, one after the other. A board lists the rewards for the days on which the
// player signs in. The player touches the screen to receive today's reward.
class AttendanceCheckUI : public PageUI, public ShowsDailyContent {
 public:
  // What a touch does. RecvReward: the player receives today's reward, if there is one, and the next board appears.
  // Close: the page closes.
  enum class TouchProcessType { None, RecvReward, Close };

  Ref<SceneObject> DailyObject, ComebackObject, EventObject;
  Ref<Label> SpeechText;
  List<Ref<AttendanceRewardItem>> RewardItems;  // one per day
  Ref<SceneObject> RewardNotice;
  Ref<Picture> NoticeBG;
  Ref<Label> NoticeText;
  Ref<SceneObject> EffectObject;  // parent of the effect that covers the page between two boards
  bool IsShow = false;
  AttendanceOpenType CurrentOpenType{};
  Shared<AttendanceCheckInfo> CurrentShowInfo;
  TouchProcessType CurrentTouchType{};             // what the next touch does
  Ref<AttendanceRewardItem> EnableRecvRewardItem;  // the day whose reward can be received now, or null
  List<UserItemInfo> RewardItemList;  // received rewards, which are added to the account when the page closes
  Ref<SceneObject> ChangeEffect;      // covers the page while the next board replaces the current one
  bool IsPlayChangeEffect = false;
  Ref<Motion> AlphaSequence;
  float onLastClickTime = -1;  // game time of the last accepted touch, in seconds

  void ShowAttendanceCheckUI(AttendanceOpenType ui_open_type);
  // The board whose reward the player is receiving on this page, or null. This page adds that reward to the account.
  // Pass the board to CollectAndClearAttendanceBoards, so that this function only adds the rewards of the other boards.
  Shared<AttendanceCheckInfo> BoardBeingRewarded() const;
  void OnClickScreen();
  void ProcessNextAttendanceCheckUI();  // shows the next board, if there is one, and decides what the next touch does
  void RefreshAttendanceCheckUI();
  void PlayChangeEffect();  // covers the page with ChangeEffect, shows the next board, and uncovers the page
  void OnCompleteTransition();
  void StartNoticeAlphaEffect();
  void RewardItemRecvComplete();
  void CloseUI();

  void RefreshDailyContent() override;
  // Doesn't call PageUI::OnShown, which would direct the Escape key to this page. Instead, the key goes to LobbyUI,
  // which treats it like a touch on this page.
  void OnShown() override;
  void OnHidden() override;
  void OnDestroyed() override;

 private:
  void HideNotice();
  void ReceiveReward();

  Ref<ScreenTransition> transition_;
  Action<> on_transition_completed_;
};
