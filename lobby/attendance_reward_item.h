#pragma once
#include "engine/engine.h"
#include "engine/motion.h"
#include "engine/widgets.h"
#include "tables/quest_tables.h"

enum class UserItemType;

// One day on a board of the attendance page, with its reward.
class AttendanceRewardItem : public Component {
 public:
  Ref<Label> DailyText;
  Ref<Picture> ItemIcon;
  Ref<Label> CountText;
  Ref<Picture> RecvMaskImage, RecvCompleteImage;
  Ref<SceneObject> TodayMark;  // frame around the day whose reward can be received
  bool RecvComplete = false;
  int RewardItemID = 0, RewardItemCount = 0;
  UserItemType RewardItemType{};

  int ItemID() const { return RewardItemID; }
  int ItemCount() const { return RewardItemCount; }
  UserItemType ItemType() const { return RewardItemType; }

  // Changes nothing and returns false if the item is unknown. `day` counts from 0.
  bool SetRewardItemInfo(int day, Shared<const TBL::ATTENDANCEREWARDDATA> reward, bool is_received);
  void SetRecvCompleteState(bool is_received);
  void MarkToday(bool is_today);
  void PlayRecvProcess(Action<> on_stamped);  // puts a stamp on the day, which marks the reward as received
};
