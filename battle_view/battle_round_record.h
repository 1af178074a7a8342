#pragma once
#include "battle/battle_user_info.h"
#include "engine/engine.h"
#include "engine/motion.h"
#include "engine/widgets.h"

enum class RecordUIType { None, Attack, Hit };  // Attack: damage dealt; Hit: damage taken

// A row of BattleRoundRecord: the damage that one unit has dealt or taken.
class BattleRoundRecordItem : public Component {
 public:
  Ref<Picture> IconRatingBG, IconRatingFrame, Icon;
  Ref<Label> ValueText;
  // Gauge_2 shows the damage without skills, and covers a part of Gauge_1. The visible rest of Gauge_1 shows the damage
  // by skills.
  Ref<Picture> Gauge_1, Gauge_2;
  Ref<Rectangle> Gauges;  // contains both gauges
  Ref<SceneObject> FallenMark;
  List<Ref<Picture>> StarIcons;
  BattleRoundRecordInfo CurrentRecordInfo;

  void UpdateRecordItemUI(
      RecordUIType refresh_ui_type, int max_gauge_value, const BattleRoundRecordInfo& temp_record_info);
  void ResetRecordInfoUI();
  void OnClickCardIcon();
};

// Shows the damage that each unit has dealt or taken in the latest fight. The left half is for the player's units, the
// right half for those of the other player. In mazes, there is no right half.
class BattleRoundRecord : public Component {
 public:
  Ref<Picture> BackGround;  // a press on it closes both halves
  Ref<SceneObject> MyInfoBG, AnotherInfoBG, AnotherRecordInfoObject;
  Ref<Label> MyNickNameText, AnotherNickNameText;
  Ref<SceneObject> MyRecordItems, AnotherRecordItems;
  Ref<SceneObject> MyNothing, AnotherNothing;  // the messages that are shown if there are no rows
  List<Ref<BattleRoundRecordItem>> MyRecordItemList, AnotherRecordItemList;
  Ref<SceneObject> MyAttackTab_On, MyHitTab_On, AnotherAttackTab_On, AnotherHitTab_On;
  RecordUIType MyRecordUIType{}, AnotherRecordUIType{};
  bool ShowRecordUI = false;
  double PrevRefreshTime = 0;
  bool PlayUIMoveEffect = false;  // true while the halves slide into or out of the screen

  void SetVisibleRecordUI(bool is_visible);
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

  int my_max_damage_ = 0, other_max_damage_ = 0;  // the greatest damage among the rows of each half
  Ref<Motion> slide_;
};
