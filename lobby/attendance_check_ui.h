#pragma once
#include "account/user_item_info.h"
#include "engine/motion.h"
#include "ui/daily_content.h"
#include "ui/page_ui.h"

class AttendanceRewardItem;
class ScreenTransition;
enum class AttendanceOpenType;
struct AttendanceCheckInfo;

// An attendance event gives the player a reward on each day of signing in, and has a board that lists all these days.
// This page shows the boards of all events, one after the other. The player touches the screen to receive today's
// rewards.
class AttendanceCheckUI : public PageUI, public ShowsDailyContent {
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
  List<UserItemInfo> RewardItemList;  // received rewards, which are added to the account when the page closes
  Ref<SceneObject> ChangeEffect;      // covers the page while the next board replaces the current one
  bool IsPlayChangeEffect = false;
  Ref<Motion> AlphaSequence;
  float onLastClickTime = -1;  // game time of the last accepted touch, in seconds

  void ShowAttendanceCheckUI(AttendanceOpenType UIOpenType);
  // The board whose reward the player is receiving, or null. This page adds the reward to the account. When a new day
  // replaces the boards, User().ClearUserAttendanceCheckInfo only adds the unreceived rewards of the other boards.
  Shared<AttendanceCheckInfo> BoardBeingRewarded() const;
  void OnClickScreen();
  void ProcessNextAttendanceCheckUI();  // shows the next board; after the last one, the next touch closes the page
  void RefreshAttendanceCheckUI();
  void PlayChangeEffect();  // also shows the next board
  void OnCompleteTransition();
  void StartNoticeAlphaEffect();
  void RewardItemRecvComplete();
  void CloseUI();

  void RefreshDailyContent() override;
  // Does not put the page on PageUI::pageStack. So the Escape key goes to LobbyUI, which treats it as a touch.
  void OnShown() override;
  void OnHidden() override;
  void OnDestroyed() override;

 private:
  void HideNotice();
  void ReceiveReward();

  Ref<ScreenTransition> transition_;
  Action<> transition_completed_;
};
