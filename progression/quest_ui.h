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
  Ref<TweenScale> questPointAction;  // makes the gauge of quest points pulse when new points arrive

  // When the player gets quest points, the gauge counts up to the new total.
  int TotalQuestAddPoint = 0;  // the new total; 0 while the gauge isn't counting up
  int NowViewCount = 0;        // the number that the gauge shows now; 0 while the gauge isn't counting up
  // True while new points fly to the gauge, and while it counts them up. During this time, a refresh of the page
  // doesn't change the gauge.
  bool QuestPointAction = false;

  // The reward that the player has taken most recently:
  List<UserItemInfo> reward_items;
  int Slot = 0;        // the slot of this daily reward or quest
  bool Daily = false;  // true for a daily reward, false for the reward of a quest

  static Ref<QuestUI> ShowQuestUIPopup();
  void SetPopup();
  void RefreshQuestUI();
  void RefreshQuestCardPackRewardUI();
  void RefreshDailyQuestUI();
  void RefreshQuestSlotUI();
  void UpdateQuestCardPackEnableState();
  void OnClickCardPack();

  void SetRewardQuestItem(const List<UserItemInfo>& items, int slot, bool is_daily);
  Vector3 RewardPosition() const;  // world position of the taken reward's icon
  void QuestItemUpdate();          // lets `reward_items` fly to their counters, such as the amount of gold
  void QuestPointUpAction(int added, const SceneObject& from);  // lets new points fly to the gauge
  // Lets the gauge count up by `added` points. Call this after adding the points to the account.
  void QuestPointUpdate(int added);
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
  bool needs_refresh_ = false;
};
