#pragma once
#include "account/user_quest_info.h"
#include "engine/engine.h"
#include "engine/widgets.h"

class QuestRewardIcon;

// A quest, or why there is none.
class QuestSlot : public Component {
 public:
  enum class openType { ChangeQuest, Lock, GetItem, OpenQuest, Paly };

  Ref<Label> QuestNameText, QuestDec, GaugeText, LockText, CoverText;
  Ref<Picture> Gauge, GaugeComplete, LockImage;
  Ref<QuestRewardIcon> Icon;
  Ref<SceneObject> CoverImage, CoverLockImage, contents;
  Ref<Button> RefreshBtn;
  Color NormalColor, LockColor;
  Shared<QuestInfoData> questInfoData;  // none for a slot that the server has not told of
  int questID = 0, slotID = 0;
  openType type = openType::Paly;
  DateTime refreshTime;

  void Show(int slot, Shared<QuestInfoData> info);
  void SetQuestSlotData(int quest, int progress);
  void SetQuestSlotData(int slot);            // locked
  void SetQuestSlotData(DateTime resetTime);  // it waits for its next quest
  void OnClickRefresh();
  void OnClick();

 private:
  void ShowOnly(const SceneObject& view);
  void Timer();
};
