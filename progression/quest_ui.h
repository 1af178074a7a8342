#pragma once
#include "account/user_item_info.h"
#include "core/tween.h"
#include "ui/daily_content.h"
#include "ui/ui_popup_base.h"

class QuestCardPackIcon;
class QuestRewardIcon;
class QuestSlot;

// Shows the player's quests, the daily rewards, and the card pack that the player can get for quest points.
class QuestUI : public UIPopupBase, public ShowsDailyContent {
 public:
  List<Ref<QuestSlot>> QuestSlotList;  // in the order shown: finished quests come first
  List<Ref<QuestRewardIcon>> DailyRewardIcon;
  Ref<QuestCardPackIcon> cardPackIcon;
  Ref<Label> QuestCardPackName, QuestCardPackClass, cardPackGageText;
  Ref<SceneObject> QuestSlotContent, BtnObj, QuestPoint_ParticleEnd;
  Ref<Picture> cardPackImage, cardPackButtonBG_ON, cardPackButtonBG_OFF, SuccessGauge, cardPackGageImage;
  Ref<TweenScale> questPointAction;

  int TotalQuestAddPoint = 0;     // the points up to which the gauge is counting; 0 when it does not count
  int NowViewCount = 0;           // the points that the gauge shows while it is counting
  bool QuestPointAction = false;  // true while new points fly to the gauge or are counted; a refresh then skips it
  List<UserItemInfo> list;        // the items of the last reward that the player has taken
  int Slot = 0;                   // the slot of the last reward
  bool Daily = false;             // true if the last reward was a daily reward, false if it was for a quest

  static Ref<QuestUI> ShowQuestUIPopup();
  void SetPopup();
  void RefreshQuestUI();
  void RefreshQuestCardPackRewardUI();
  void RefreshDailyQuestUI();
  void RefreshQuestSlotUI();
  void UpdateQuestCardPackEnableState();
  void OnClickCardPack();

  void SetRewardQuestItem(const List<UserItemInfo>& items, int slot, bool is_daily);
  Vector3 RewardPosition() const;                               // world position of the last reward's icon
  void QuestItemUpdate();                                       // lets the last reward fly to the lobby's counters
  void QuestPointUpAction(int added, const SceneObject& from);  // lets new points fly to the gauge
  void QuestPointUpdate(int added);  // counts up to the account's points, which already include the added ones
  Routine UpdateQuestPointAction(float duration, int added, Action<> ended);

  void RefreshDailyContent() override { RefreshQuestUI(); }
  void OnCreated() override;
  void OnFrame() override;
  void OnShown() override;
  void OnClick_Close() override;

 private:
  void StopCounting();
  void ShowPoints(int points);

  Ref<RunningRoutine> counting_;
  bool amounts_changed_ = false;
};
