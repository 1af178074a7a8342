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
  List<Ref<QuestSlot>> QuestSlotList;  // as they are shown: what can be taken comes first
  List<Ref<QuestRewardIcon>> DailyRewardIcon;
  Ref<QuestCardPackIcon> cardPackIcon;
  Ref<Label> QuestCardPackName, QuestCardPackClass, cardPackGageText;
  Ref<SceneObject> QuestSlotContent, BtnObj, QuestPoint_ParticleEnd;
  Ref<Picture> cardPackImage, cardPackButtonBG_ON, cardPackButtonBG_OFF, SuccessGauge, cardPackGageImage;
  Ref<TweenScale> questPointAction;

  int TotalQuestAddPoint = 0, NowViewCount = 0;  // where the gauge counts to, and where it is
  bool QuestPointAction = false;                 // points fly or are counted: the gauge is left to them
  List<UserItemInfo> list;                       // the last reward, and where it was taken
  int Slot = 0;
  bool Daily = false;

  static Ref<QuestUI> ShowQuestUIPopup();
  void SetPopup();
  void RefreshQuestUI();
  void RefreshQuestCardPackRewardUI();
  void RefreshDailyQuestUI();
  void RefreshQuestSlotUI();
  void UpdateQuestCardPackEnableState();
  void OnClickCardPack();

  void SetRewardQuestItem(const List<UserItemInfo>& items, int slot, bool daily);
  Vector3 RewardPosition() const;  // of what was taken last
  void QuestItemUpdate();
  void QuestPointUpAction(int added, const SceneObject& from);
  void QuestPointUpdate(int added);  // the account has them already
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
