#pragma once
#include "battle/battle_user_info.h"
#include "engine/engine.h"
#include "engine/motion.h"
#include "engine/widgets.h"

enum class RecordUIType { None, Attack, Hit };

// A row of the list: the damage of one unit.
class BattleRoundRecordItem : public Component {
 public:
  Ref<Picture> IconRatingBG, IconRatingFrame, Icon;
  Ref<Label> ValueText;
  Ref<Picture> Gauge_1, Gauge_2;  // damage including skills; damage without skills
  Ref<Rectangle> Gauges;          // contains both gauges
  Ref<SceneObject> FallenMark;
  List<Ref<Picture>> StarIcons;
  BattleRoundRecordInfo CurrentRecordInfo;

  void UpdateRecordItemUI(RecordUIType RefreshUIType, int MaxGaugeValue, const BattleRoundRecordInfo& TempRecordInfo);
  void ResetRecordInfoUI();
  void OnClickCardIcon();
};

// Damage dealt and taken in this fight. The player's units slide in from the left, the others from the right.
class BattleRoundRecord : public Component {
 public:
  Ref<Picture> BackGround;  // a press on it closes the list
  Ref<SceneObject> MyInfoBG, AnotherInfoBG, AnotherRecordInfoObject;
  Ref<Label> MyNickNameText, AnotherNickNameText;
  Ref<SceneObject> MyRecordItems, AnotherRecordItems;
  Ref<SceneObject> MyNothing, AnotherNothing;  // shown while a half is empty
  List<Ref<BattleRoundRecordItem>> MyRecordItemList, AnotherRecordItemList;
  Ref<SceneObject> MyAttackTab_On, MyHitTab_On, AnotherAttackTab_On, AnotherHitTab_On;
  RecordUIType MyRecordUIType{}, AnotherRecordUIType{};
  bool ShowRecordUI = false;
  double PrevRefreshTime = 0;
  bool PlayUIMoveEffect = false;  // the halves are sliding

  void SetVisibleRecordUI(bool Visible);
  void RefreshUI();
  void ResetRecordGauge();
  bool IsPlayUIMoveEffect() const { return PlayUIMoveEffect; }
  void OnClickMyAttackTab() { ShowMine(RecordUIType::Attack); }
  void OnClickMyHitTab() { ShowMine(RecordUIType::Hit); }
  void OnClickAnotherAttackTab() { ShowOther(RecordUIType::Attack); }
  void OnClickAnotherHitTab() { ShowOther(RecordUIType::Hit); }
  void OnClickBackground();

  void OnStart() override;
  void OnFrame() override;

 private:
  struct Side;  // one half
  Side Mine();
  Side Other();
  void Refresh(const Side& side);
  void Compare();
  void ShowMine(RecordUIType tab);
  void ShowOther(RecordUIType tab);
  void PlayShowUI(bool opens);

  int my_most_ = 0, other_most_ = 0;  // the greatest value in the open tab of each half
  Ref<Motion> slide_;
};
