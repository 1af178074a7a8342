#pragma once
#include "engine/engine.h"
#include "engine/motion.h"
#include "engine/widgets.h"
#include "tables/quest_tables.h"

enum class UserItemType;

// One day on a board of the attendance page.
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

  // Returns false for an unknown item, and then changes nothing. `Index` is the day, from 0.
  bool SetRewardItemInfo(int Index, Shared<const TBL::ATTENDANCEREWARDDATA> RewardDataTB, bool IsRecv);
  void SetRecvCompleteState(bool Complete);
  void MarkToday(bool today);
  void PlayRecvProcess(Action<> FinishCallback);
};
