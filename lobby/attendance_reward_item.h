#pragma once
#include "engine/engine.h"
#include "engine/motion.h"
#include "engine/widgets.h"
#include "tables/quest_tables.h"

enum class UserItemType;

// Shows one day of an attendance event, and the reward for signing in on this day.
class AttendanceRewardItem : public Component {
 public:
  Ref<Label> DailyText;
  Ref<Picture> ItemIcon;
  Ref<Label> CountText;
  Ref<Picture> RecvMaskImage, RecvCompleteImage;
  Ref<SceneObject> TodayMark;  // frame that marks today's reward while the player can receive it
  bool RecvComplete = false;
  int RewardItemID = 0, RewardItemCount = 0;
  UserItemType RewardItemType{};

  int ItemID() const { return RewardItemID; }
  int ItemCount() const { return RewardItemCount; }
  UserItemType ItemType() const { return RewardItemType; }

  // Shows the day and its reward. If the item is unknown, changes nothing and returns false. The first day has index 0.
  bool SetRewardItemInfo(int day_index, Shared<const TBL::ATTENDANCEREWARDDATA> reward, bool is_received);
  void SetRecvCompleteState(bool is_received);
  void MarkToday(bool is_today);
  void PlayRecvProcess(Action<> on_stamped);  // puts a stamp on the day, which marks the reward as received
};
