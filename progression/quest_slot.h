#pragma once
#include "account/user_quest_info.h"
#include "engine/engine.h"
#include "engine/widgets.h"

class QuestRewardIcon;

// A slot of the quest page. Shows a quest, the time until the next quest, or that the slot is locked.
class QuestSlot : public Component {
 public:
  enum class openType {
    ChangeQuest,  // the slot waits for its next quest
    Lock,         // the slot is locked, and the player can't unlock it yet
    GetItem,      // the quest is finished, and its reward can be taken
    OpenQuest,    // the slot is locked, but the player can unlock it
    Paly          // the quest is in progress
  };

  Ref<Label> QuestNameText, QuestDec, GaugeText, LockText, CoverText;
  Ref<Picture> Gauge, GaugeComplete, LockImage;
  Ref<QuestRewardIcon> Icon;
  Ref<SceneObject> CoverImage, CoverLockImage, contents;
  Ref<SceneObject> AddHint;  // tells that the player can get a quest right now
  Ref<Button> RefreshBtn;
  Color NormalColor, LockColor;
  Shared<QuestInfoData> questInfoData;  // null if the server has sent no data for this slot
  int questID = 0, slotID = 0;
  openType type = openType::Paly;
  DateTime refreshTime;  // when the slot gets its next quest

  void Show(int slot, Shared<QuestInfoData> info);
  void SetQuestSlotData(int quest, int progress);
  void SetQuestSlotData(int slot);             // shows the slot as locked
  void SetQuestSlotData(DateTime reset_time);  // shows the time until the next quest
  void OnClickRefresh();
  void OnClick();

 private:
  void ShowOnly(const SceneObject& visible_part);
  void Timer();  // counts down to refreshTime
};
