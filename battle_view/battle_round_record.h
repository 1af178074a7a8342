#pragma once
#include "battle/battle_user_info.h"
#include "engine/engine.h"
#include "engine/motion.h"
#include "engine/widgets.h"

enum class RecordUIType { None, Attack, Hit };

// A row of BattleRoundRecord: the damage that one unit has dealt or taken.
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

// A list of the damage that each unit has dealt and taken in this fight. It has two halves: the player's units slide in
// from the left, those of the other player from the right.
class BattleRoundRecord : public Component {
 public:
  Ref<Picture> BackGround;  // a press on the background closes the list
  Ref<SceneObject> MyInfoBG, AnotherInfoBG, AnotherRecordInfoObject;
  Ref<Label> MyNickNameText, AnotherNickNameText;
  Ref<SceneObject> MyRecordItems, AnotherRecordItems;
  Ref<SceneObject> MyNothing, AnotherNothing;  // shown if the open tab of this half has no rows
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
  void OnClickMyAttackTab() { OpenMyTab(RecordUIType::Attack); }
  void OnClickMyHitTab() { OpenMyTab(RecordUIType::Hit); }
  void OnClickAnotherAttackTab() { OpenOtherTab(RecordUIType::Attack); }
  void OnClickAnotherHitTab() { OpenOtherTab(RecordUIType::Hit); }
  void OnClickBackground();

  void OnStart() override;
  void OnFrame() override;

 private:
  struct Half;
  Half MyHalf();
  Half OtherHalf();
  void Refresh(const Half& half);
  void ScaleGauges();
  void OpenMyTab(RecordUIType tab);
  void OpenOtherTab(RecordUIType tab);
  void PlayShowUI(bool opens);

  int my_max_damage_ = 0, other_max_damage_ = 0;  // the greatest value in the open tab of each half
  Ref<Motion> slide_;
};
