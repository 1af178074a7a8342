#pragma once
#include "account/user_item_info.h"
#include "engine/motion.h"
#include "ui/page_ui.h"
#include "ui/today.h"

class AttendanceRewardItem;
class ScreenTransition;
enum class AttendanceOpenType;
struct AttendanceCheckInfo;

// Shows the boards of the attendance events, one after the other. The server has decided today's rewards; the player
// receives them by touching the screen.
class AttendanceCheckUI : public PageUI, public ShowsToday {
 public:
  enum class TouchProcessType { None, RecvReward, Close };

  Ref<SceneObject> DailyObject, ComebackObject, EventObject;
  Ref<Label> SpeechText;
  List<Ref<AttendanceRewardItem>> RewardItems;  // one per day
  Ref<SceneObject> RewardNotice;
  Ref<Picture> NoticeBG;
  Ref<Label> NoticeText;
  Ref<SceneObject> EffectObject;  // parent of ChangeEffect
  bool IsShow = false;
  AttendanceOpenType CurrentOpenType{};
  Shared<AttendanceCheckInfo> CurrentShowInfo;
  TouchProcessType CurrentTouchType{};             // what the next touch does
  Ref<AttendanceRewardItem> EnableRecvRewardItem;  // the day whose reward can be received now; may be empty
  List<UserItemInfo> RewardItemList;               // added to the account when the page closes
  Ref<SceneObject> ChangeEffect;                   // covers the page while the next board replaces the current one
  bool IsPlayChangeEffect = false;
  Ref<Motion> AlphaSequence;
  float onLastClickTime = -1;  // game time of the last accepted touch, in seconds

  void ShowAttendanceCheckUI(AttendanceOpenType UIOpenType);
  // The board whose reward the player is receiving, or null. A new day must not replace this board.
  Shared<AttendanceCheckInfo> BoardBeingRewarded() const;
  void OnClickScreen();
  void ProcessNextAttendanceCheckUI();
  void RefreshAttendanceCheckUI();
  void PlayChangeEffect();
  void OnCompleteTransition();
  void StartNoticeAlphaEffect();
  void RewardItemRecvComplete();
  void CloseUI();

  void RefreshToday() override;
  void OnShown() override;  // doesn't put the page on the page stack, since only a touch closes this page
  void OnHidden() override;
  void OnDestroyed() override;

 private:
  void HideNotice();
  void ReceiveReward();

  Ref<ScreenTransition> transition_;
  Action<> transition_completed_;
};
