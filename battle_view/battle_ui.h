#pragma once
#include "battle/card_info.h"
#include "engine/motion.h"
#include "tables/battle_tables.h"
#include "ui/page_ui.h"

class AttackRangeChecker;
class AutoBattlePlayAgent;
class BattleRoundRecord;
class Card;
class EffectUnit;
class EmoticonAni;
class RoundResultEffect;
class SkillChecker;
class Slot;
class StepGauge;
class UITweenCompleteCheck;
class UsedUtilCard;
enum class RoundResultType;
enum class WorldSlotType;
struct TooltipCardSupportInfo;

enum class TimerGaugeType { Normal, Warning };

// The battle's screen. BattleManager keeps the battle's state, and calls this class to show it.
// Members whose names begin with Prev contain the value that was shown last.
class BattleUI : public PageUI {
 public:
  // ---- hand and field ----
  List<Ref<Slot>> UISlotList;                              // slots of the hand
  List<Ref<Slot>> UIProductionSlotList;                    // slots for drawn cards that don't fit into the hand
  List<Ref<Slot>> UIWorldSlotList;                         // slots of the field; the index is the number of the cell
  List<Ref<::SkillChecker>> SkillCheckerList;              // marks for the cells that a skill or card affects
  List<Ref<::AttackRangeChecker>> AttackRangeCheckerList;  // marks for the cells within a unit's attack range
  Ref<SceneObject> SkillCheckerPanel, AttackRangeCheckerPanel, UIWorldSlotPanel;
  Ref<SceneObject> SkillChecker, AttackRangeChecker;  // hidden; the marks in the two lists above are copies of these
  Ref<SceneObject> tempcard;                          // hidden; the pictures in CardEffectList are copies of it
  Ref<Canvas> UICanvas;
  Ref<SceneObject> UICanvaseSafeArea;
  // Objects that mark positions on the screen for the animation of drawn cards. The cards fly from `start` to the
  // middle of the screen. There, they wait in a row between `wait` and `waitEnd`, and then fly into the hand. Bonus
  // cards wait in a second row, at the height of `bonusWait`.
  Ref<SceneObject> start, wait, waitEnd, bonusWait;
  Ref<Picture> SoulPointEvent, CardCreateEvent;  // invisible areas that the player must press in the tutorial
  Shared<const TBL::BATTLEMAPCOMMONDATA> BattleMapCommonDataTB;
  int MyWorldSlotCount = 0;     // number of the player's cells
  int TotalWorldSlotCount = 0;  // number of all cells
  // Pictures of falling cards. When a card is put on a cell, one of these pictures falls onto the cell. The pictures
  // are used in turn.
  List<Ref<Card>> CardEffectList;
  int effectIndex = 0;                        // index in CardEffectList of the next picture to use
  List<Ref<SceneObject>> EffectPosPivotList;  // parents of the falling cards, one for each row of cells
  List<std::string> CardEffectPreLoadList;    // paths of effects that are loaded before the battle
  List<std::string> CardEffectNameList;       // names of these effects in ObjectPoolManager
  Ref<SceneObject> BattleEtcEffectObject;     // parent of the banners and the card tooltip
  Ref<SceneObject> BattleEtcLowLayerObject;   // parent of BattleRoundRecord
  Ref<SceneObject> CutSceneEffectObject;      // parent of the cut scenes
  Ref<Picture> TouchBlock;                    // transparent; blocks all touches while it is active
  Ref<Picture> roundBg;

  // ---- time and rounds ----
  Ref<SceneObject> Timer;
  Ref<Picture> TimerGauge;
  Ref<SceneObject> TimeNormalIcon, TimeWarningIcon, TimerEffectIcon;  // icons at the moving end of TimerGauge
  Ref<Label> TimeIconText;
  bool IsShowTimer = false;
  int PrevCountDownSecond = 0;
  TimerGaugeType CurrentTimerGaugeType{};
  Ref<Label> BattleTimeText, RoundText;
  int PrevBattleTime = -1;
  Ref<Picture> HardRoundImage;  // shown in the boss's round
  Ref<Picture> CurrentRoundTypeIcon, PVE_BossRoundInfo;
  List<Ref<Picture>> NextRoundTypeImages;
  Ref<Picture> RoundReward;
  Ref<Label> RoundReward_GoldText;
  int PrevRoundReward_Gold = 0;

  // ---- life ----
  Ref<Picture> MyAvatarImage, MyEnergyGauge, MyEnergyGauge_Effect;
  Ref<Label> MyEnergyText;
  int PrevMyEnergyValue = 0;
  bool IsInitializeMyUserInfo = false;
  Ref<SceneObject> EnemyInfoWindow, EnemyUserInfo;
  Ref<Picture> EnemyAvatarImage, EnemyLevelIcon, EnemyEnergyGauge, EnemyEnergyGauge_Effect;
  Ref<Picture> PartnerEnergyGauge;  // replaces EnemyEnergyGauge in co-op
  Ref<Label> EnemyNickNameText, EnemyLevelText, EnemyEnergyText, EnemyCardCountText;
  int PrevEnemyEnergyValue = 0;
  bool IsInitializeEnemyUserInfo = false;
  Ref<Motion> MyEnergyUpdateSequence, EnemyEnergyUpdateSequence;
  Ref<SceneObject> BossInfoWindow;
  Ref<Picture> BossImage;
  Ref<Label> BossName;
  Ref<StepGauge> BossHPGauge;

  // ---- soul points and soul charges ----
  Ref<Picture> MySoulPointGauge;
  Ref<Label> MySoulPointInfoText, MySoulPointChangeEffectText;
  List<Ref<Picture>> MySoulPointGaugeOn, CardCreateGaugeOn, MySoulPointChargeOn;
  int PrevMySoulPointValue = 0;
  Ref<SceneObject> MySoulPointChargeInfo, EnemySoulChargeInfo;
  Ref<Label> EnemySoulPointInfoText, EnemySoulPointChangeEffectText, EnemySoulChargeInfoText;
  List<Ref<Picture>> EnemySoulPointIcons, EnemySoulChargeIcons;
  Ref<Motion> MySoulGaugeSequence;
  Ref<EffectUnit> RecvSoulPointEffect;

  // ---- where and how many units may be placed ----
  Ref<SceneObject> CoopField;  // shows by colours which cells belong to the player, the partner and the monsters
  Ref<SceneObject> CoopModeCharacterBatchInfo;
  List<Ref<Picture>> CoopModeCharacterBatch_On, CoopModeCharacterBatch_Enable, CoopModeCharacterBatch_Disable;
  Ref<Label> BattleArrangeInfoText;
  Ref<Motion> BattleArrangeDisplaySequence;
  int PrevArrangeCount = -1, PrevEnableArrangeCount = -1;

  // ---- banners ----
  // Each banner is created when it is needed. Some banners are only hidden when they close. The others are destroyed,
  // so their references are empty again.
  Ref<SceneObject> NormalRoundEffectObject, BattleRoundEffectObject;
  Ref<SceneObject> VersusEffectObject_PVE, VersusEffectObject_PVP, VersusEffectObject_COOP;
  Ref<SceneObject> RoundFightEffectObject, RoundLimitCountDownObject, BattleRoundResultEffectObject;
  Ref<SceneObject> BattleEndEffectObject, BurningTimeEffectObject;
  Ref<UITweenCompleteCheck> CompleteChecker;  // tells whether the animation of the visible banner has ended
  Ref<RoundResultEffect> ResultCompleteChecker;

  // ---- damage of the round ----
  Ref<SceneObject> BattelRoundRecordObject;
  Ref<BattleRoundRecord> m_BattleRoundRecord;
  Ref<SceneObject> RecordCall;  // speech bubble at the button that opens BattleRoundRecord; shown after a lost round
  Ref<Label> RecordCallText;

  // ---- buttons ----
  bool Auto = false;
  Ref<Button> AutoButton, TimerSkipButton, PlayTimeScaleButton, GiveupButton;
  Ref<Picture> AutoButtonImage_ON, AutoEnableEffect, TimerSkipImage, TimeScaleButtonOn, TimeScaleButtonEffect;
  bool m_bWantSkip = false;
  float m_fPlayTimeScale = 1, m_fMaxPlayTimeScale = 1.5f;
  Ref<SceneObject> MyMenu, EmoticonMenu;
  Ref<Picture> NolloMenuBG, NolloMenuBGEvent;
  bool UseEmoticon = false;
  Ref<SceneObject> MyEmoticonPositionObject, UserEmoticonPositionObject, MyEmoticonPlayObject, UserEmoticonPlayObject;
  Ref<EmoticonAni> MyEmoticonPlayAni, UserEmoticonPlayAni;
  Ref<SceneObject> CardInfoTooltipObject, UsedUtilCardObject;
  Ref<Label> ShadowBtnText, CameraRotBtnText;

  bool IsCurrentShowTimer() const { return IsShowTimer; }
  bool IsAutoPlay() const { return Auto; }
  bool WantSkip() const { return m_bWantSkip; }
  void WantSkip(bool skip) { m_bWantSkip = skip; }
  float PlayTimeScale() const { return m_fPlayTimeScale; }
  void PlayTimeScale(float scale) { m_fPlayTimeScale = scale; }
  bool IsCurrentBattleRoundRecordUI() const;

  void OnStart() override;
  void OnDestroyed() override;

  // ---- the field (battle_ui.cpp) ----
  // Cells are always numbered from the southern edge of the board. For the player in the north, this is the far edge.
  void RefreshBattleSlotSize(int map_id);
  // hides_again: whether the marks vanish after a moment
  void SetSkillChecker(const List<int>& cells, bool hides_again);
  void SetSkillChecker(const List<int>& cells, const Color& color, bool hides_again);
  void RemoveSkillChecker();
  void SetAttackRangeChecker(const List<int>& cells);
  void RemoveAttackRangeChecker();
  int GetArrangement() const;  // number of the player's cells that have a card
  // True if dragged_card is the only character card that the player has on the field and in the hand.
  bool IsLastCharacterCard(const CardInfo& dragged_card) const;
  void ResetCard();  // removes the cards from all slots
  Ref<Card> GetEffectCard();  // returns the next picture of CardEffectList
  void ResetSlotPointerEffect();

  // ---- banners (battle_ui_banners.cpp) ----
  // The battle pauses while one of the following banners is visible. In each step, BattleManager calls the banner's
  // Check function, which closes the banner when its animation has ended.
  void PlayVersusEffect_PVE();
  void PlayVersusEffect_PVP(const std::string& my_name, const std::string& my_guild_name, int my_class,
      const std::string& enemy_name, const std::string& enemy_guild_name, int enemy_class);
  void PlayVersusEffect_COOP(const std::string& my_name, const std::string& my_guild_name, int my_class,
      const std::string& partner_name, const std::string& partner_guild_name, int partner_class);
  void StartNormalRound(int round);
  void StartBattleRound();  // announces the boss's round
  void PlayRoundFightEffect();
  bool IsPlayVersusEffect_PVE() const { return IsVisible(VersusEffectObject_PVE); }
  bool IsPlayVersusEffect_PVP() const { return IsVisible(VersusEffectObject_PVP); }
  bool IsPlayVersusEffect_COOP() const { return IsVisible(VersusEffectObject_COOP); }
  bool IsPlayNormalRound() const { return bool(NormalRoundEffectObject); }
  bool IsPlayBattleRound() const { return bool(BattleRoundEffectObject); }
  bool IsPlayRoundFightEffect() const { return IsVisible(RoundFightEffectObject); }
  void CheckVersusEffect_PVE();
  void CheckVersusEffect_PVP();
  void CheckVersusEffect_COOP();
  void CheckNormalRound();
  void CheckBattleRound();
  void CheckRoundFightEffect();
  // The following banners don't pause the battle.
  void PlayBattleRoundResultEffect(RoundResultType result, bool is_draw = false);
  bool IsPlayBattleRoundResultEffect() const { return IsVisible(BattleRoundResultEffectObject); }
  void CheckBattleRoundResultEffect();
  void ShowRoundLimitTimeCountDown();
  void CloseRoundLimitTimeCountDown();
  Routine PlayBattleEndEffect();
  void PlayBurningTimeEffect();
  void StopBurningTimeEffect();

  // ---- displays (battle_ui_displays.cpp) ----
  void ShowTimer(bool show);
  void RefreshTimer(int total_time, float passed_time, float delta_time);
  void RefreshTimerGaugeType(TimerGaugeType type);
  void RefreshBattleTimeText(int battle_time_seconds);
  void RefreshRoundInfo(
      int current_round, BattleRoundType current_round_type, int max_round, bool show_round_type_icon);
  void RefreshRoundTypeIcon(BattleRoundType round_type);
  void ShowPVEBossRoundInfo(bool is_visible, int boss_round);
  void ShowRoundReward(bool is_visible);
  void RefreshRoundReward_Gold(int gold);
  void GoldActon(int add_gold);  // adds gold to the reward on the screen
  // is_gift: the number has changed because of a gift from the partner.
  void RefreshMySoulPoint(int soul_point, bool is_gift);
  void RefreshMySoulPointFixedValue(int fixed_value) { RefreshMySoulPoint(fixed_value, false); }
  void RefreshEnemySoulPoint(int soul_point, bool is_gift);
  void RefreshEnemySoulPointFixedValue(int fixed_value) { RefreshEnemySoulPoint(fixed_value, false); }
  void RefreshEnemySoulPointIcon(int count);
  void RefreshMySoulChargeInfo(int soul_charge_count);
  void RefreshEnemySoulChargeInfo(int soul_charge_count);
  void ShowRecvSoulPointEffect();
  void InitializeMyUserInfo(int avatar_id, const std::string& nickname, int level, int energy, int max_energy);
  void InitializeEnemyUserInfo(int avatar_id, const std::string& nickname, int level, int energy, int max_energy);
  void UpdateMyEnergy(int change_energy, int max_energy);     // change_energy: how much life was lost
  void UpdateEnemyEnergy(int change_energy, int max_energy);  // change_energy: how much life was lost
  void InitializeBossInfo(int boss_monster_id, int boss_monster_grade, int boss_monster_level);
  void RefreshBossHP(int change_energy);  // adds change_energy, so lost life is a negative number
  void PlayBossGaugeEffect();
  void SetBossMonsterDie();
  void RefreshBattleArrange(bool force_update);
  void RefreshCoopModeCharacterBatchInfo(int current_arrange_count, int enable_arrange_count, int max_arrange_count);
  void InitializeBattleRecordPrefab();
  void OpenBattleRoundRecordUI();
  void CloseBattleRoundRecordUI();
  void ResetBattleRoundRecordGauge();
  void OnClickRecordUIToggle();
  void ShowRecordHint();

  // ---- buttons (battle_ui_controls.cpp) ----
  void OnClickAutoButton();
  void SetAutoButtonActive(bool is_active);
  void ResetAutoProcess();  // stops auto-play's current actions; auto-play stays on
  // Makes auto-play forget that it has played this round. Needed when the round is repeated.
  void ResetAutoProcessCurrentRound();
  void OnClickTimerSkipButton();
  void SetToggleCardSetupTimerSkip();       // asks the server to begin the fight early, or withdraws this request
  void SetSkipButtonInfo(bool wants_skip);  // only updates the button, and sends nothing
  void OnClickPlayTimeScaleButton();
  void RefreshPlayTimeScale(bool reset_time);
  void OnClickExit();
  void ProcessBattleGiveup();
  void OnClickClose(Action<> callback = nullptr) override;
  void OnClickMyMenu_CardCreateButton() { RequestCardCreate(); }
  void RequestCardCreate();
  void OnClickMySoulPointBubble();
  void OnClickMyPortrait();
  void CloseNolloMenuUI();
  void PlayEmoticon(int emoticon_id, bool is_my_emoticon);
  bool IsMyEmoticonPlay() const;
  bool IsUserEmoticonPlay() const;
  bool IsExistMyEmoticonPlayObject() const { return MyEmoticonPlayObject || MyEmoticonPlayAni; }
  void ProcessEmoticonPlay();
  void ShowCardInfoTooltip(int card_id, int card_grade, int card_level,
      const List<TooltipCardSupportInfo>& support_cards, bool is_enemy, float position_y, Action<> close_callback);
  bool IsShowCardInfoTooltip() const { return IsVisible(CardInfoTooltipObject); }
  void CloseCardInfoTooltip();
  void AddUsedUtilCard(int card_id, int card_grade);
  bool IsEnableUseUtilCard(int card_id, int card_grade) const;
  void ClearUsedUtilCard();
  int GetAutoUseTrapPositionIndex(int trap_apply_team_type) const;
  void PlaySound(int sound_id);
  void OnClickConsole();
  void OnClickShadow();
  void OnClickCameraPos();
  void DisplayCameraRotX();
  void OnClickFPS() {}
  void SetFPS(int) {}

 private:
  static bool IsVisible(const Ref<SceneObject>& banner) { return banner && banner->active(); }

  struct VersusNames {
    const std::string &my_name, &my_guild;
    int my_class;
    const std::string &other_name, &other_guild;
    int other_class;
  };
  bool ShowBanner(const char* name, Ref<SceneObject>& banner);
  bool PlayVersusEffect(const char* name, Ref<SceneObject>& banner, const VersusNames& names);
  void CloseBannerIfEnded(Ref<SceneObject> banner, Action<> on_closed);
  void CloseRoundBannerIfEnded(Ref<SceneObject> banner);
  void ReportLoadedAfterDelay();
  void ReportDuelLoadedAfterDelay();

  struct LifeBar;
  LifeBar MyLifeBar();
  LifeBar EnemyLifeBar();
  void SetLife(const LifeBar& bar, int life, int max_life);
  int ReduceLife(const LifeBar& bar, int damage, int max_life);  // returns the new life, or -1 if nothing has changed
  Routine AnimateNumber(Ref<Label> label, int from, int to, int max);
  Ref<StepGauge> VisibleBossGauge() const;  // empty if the gauge is not visible
  void ShowRecord(bool shown);
  Ref<UsedUtilCard> FindUsedUtilCard(int card) const;

  Ref<AutoBattlePlayAgent> agent_;  // exists while auto-play is on
  Ref<RunningRoutine> gold_animation_, my_life_animation_, enemy_life_animation_;
  int enemy_soul_points_ = 0;  // the latest number that RefreshEnemySoulPoint has received
};
