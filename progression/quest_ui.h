#pragma once
#include "account/user_item_info.h"
#include "core/tween.h"
#include "ui/today.h"
#include "ui/ui_popup_base.h"

class QuestCardPackIcon;
class QuestRewardIcon;
class QuestSlot;

// The quests, the rewards of the day, and the card pack that quest points buy.
class QuestUI : public UIPopupBase, public ShowsToday {
 public:
  List<Ref<QuestSlot>> QuestSlotList;  // in the order shown: finished quests come first
  List<Ref<QuestRewardIcon>> DailyRewardIcon;
  Ref<QuestCardPackIcon> cardPackIcon;
  Ref<Label> QuestCardPackName, QuestCardPackClass, cardPackGageText;
  Ref<SceneObject> QuestSlotContent, BtnObj, QuestPoint_ParticleEnd;
  Ref<Picture> cardPackImage, cardPackButtonBG_ON, cardPackButtonBG_OFF, SuccessGauge, cardPackGageImage;
  Ref<TweenScale> questPointAction;

  int TotalQuestAddPoint = 0, NowViewCount = 0;  // target and current value of the gauge while it counts
  bool QuestPointAction = false;                 // points are flying or being counted; refreshes skip the gauge
  List<UserItemInfo> list;                       // the last reward
  int Slot = 0;        // where the last reward came from: a slot of the daily rewards or of the quests
  bool Daily = false;  // Slot belongs to the daily rewards

  static Ref<QuestUI> ShowQuestUIPopup();
  void SetPopup();
  void RefreshQuestUI();
  void RefreshQuestCardPackRewardUI();
  void RefreshDailyQuestUI();
  void RefreshQuestSlotUI();
  void UpdateQuestCardPackEnableState();
  void OnClickCardPack();

  void SetRewardQuestItem(const List<UserItemInfo>& items, int slot, bool daily);
  Vector3 RewardPosition() const;                               // of the last reward's icon
  void QuestItemUpdate();                                       // lets the last reward fly to the player's items
  void QuestPointUpAction(int added, const SceneObject& from);  // lets points fly to the gauge
  void QuestPointUpdate(int added);  // counts up to the account's points, which include the added ones
  Routine UpdateQuestPointAction(float duration, int added, Action<> ended);

  void RefreshToday() override { RefreshQuestUI(); }
  void OnCreated() override;
  void OnFrame() override;
  void OnShown() override;
  void OnClick_Close() override;

 private:
  void StopCounting();
  void ShowPoints(int points);

  Ref<Running> counting_;
  bool amounts_changed_ = false;
};
