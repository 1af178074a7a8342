#pragma once
#include <deque>
#include <map>

#include "battle/fight.h"
#include "battle_view/battle_command_info.h"
#include "battle_view/battle_state_command_info.h"
#include "engine/motion.h"
#include "protocol/rules.h"

class AvatarCutScene;
class BattleResultPopup;
class BattleUI;
class CameraShake;
class CameraZoom;
class Slot;
class SoulStoneObject;
enum class CameraZoomType;
enum class RoundResultType;
enum class ShakeModeType;
struct UserRoundResultInfo;

namespace NetworkVeltrane {
struct BattleCardInfo;
struct S2C_Battle_Zone_Battle_Result;
struct S2C_Battle_Zone_Card_AddSupport;
struct S2C_Battle_Zone_Card_Changed;
struct S2C_Battle_Zone_Card_Combine;
struct S2C_Battle_Zone_Card_Create;
struct S2C_Battle_Zone_Card_Delete;
struct S2C_Battle_Zone_Card_Swap;
struct S2C_Battle_Zone_Create_Character;
struct S2C_Battle_Zone_Enter_Character;
struct S2C_Battle_Zone_Error_Notify;
struct S2C_Battle_Zone_Giveup;
struct S2C_Battle_Zone_Load_Complete;
struct S2C_Battle_Zone_PVPBattle_Result;
struct S2C_Battle_Zone_Placement_BattleTrap;
struct S2C_Battle_Zone_Placement_UtilCard;
struct S2C_Battle_Zone_RewardBattleRound;
struct S2C_Battle_Zone_Round_Info;
struct S2C_Battle_Zone_Round_Result;
struct S2C_Battle_Zone_Update_SoulPoint;
struct S2C_Battle_Zone_User_Enter;
struct S2C_Battle_Zone_User_Exit;
}  // namespace NetworkVeltrane

// The current battle: its rounds, cards and soul points. Handles the server's messages about the battle, and updates
// the screen. This component belongs to the battle's scene.
class BattleManager : public Fight {
 public:
  // ---- messages that are queued until a fixed step ----
  // Messages that begin a phase of the round or deal cards. Each fixed step processes one message. If this message
  // opens a banner, the next message waits until the banner has closed.
  std::deque<BattleStateCommandInfo> m_ConQueueBattleStateCommandPacket;
  // The events of a fight that the server calculates. Each fixed step processes all of them. If an event is for a unit
  // that doesn't exist, this event is dropped, and the events after it wait for the next fixed step.
  std::deque<BattleCommandInfo> m_ConQueueBattleCommandPacket;

  // ---- the round ----
  BattleGameState m_eCurrentBattleState{};
  bool RoundBattleEnd = false;  // this round's fight has ended
  int m_iBattleRound = 0, m_iMaxBattleRound = 21;
  BattleRoundType m_eCurrentRoundType{};
  int SPGaugePoint = 72;  // soul points per cell of the gauge; a card or a soul charge costs one cell
  int CardSetupTime = 0;  // length of the set-up phase, in seconds; 0: no limit
  float PassedCardSetupTime = 0;
  int WaitTime = 15;                          // seconds left for the set-up
  bool ShowRoundLimitTimeCountdown = false;   // the countdown at the end of a long fight is visible
  bool m_bResetBattleRound = false;           // the units of this round have been removed
  bool m_bRecvRandomCardDeck = false;         // the cards that the player draws in this round have arrived
  bool m_bDrawCardEffectComplete = false;     // the drawn cards were shown, and the time for the set-up has begun
  bool m_bEnablePVEAIProcessRoundEnd = true;  // this client calculates no fight now, so ProcessPVEBattleAI does nothing
  int MaxArrangement = MaxUnitCount;          // number of characters that a player may place
  int CoopModeCharacterBatchCount = 0;        // the same number for co-op, where it grows during the battle
  bool CompleteAutoProcess = false;           // AutoBattlePlayAgent has finished the set-up of this round
  bool IsBuyingCard = false;  // the player has asked for a new card, and the server has not answered yet

  // ---- not used at present: a "burning time" late in each fight, in which all units get a buff ----
  bool IsEnterBurningTimeState = false;
  int EnterBurningTime = 0;  // seconds

  // ---- statistics: what the player has done in this battle ----
  int CardCreateCount = 0, CardDestroyCount = 0, SoulChargeCount = 0, SoulGiveCount = 0;
  bool UsedAutoBattle = false;

  // ---- display ----
  // In the names of this section, `User` and `Enemy` both mean the other player: the opponent or, in co-op, the
  // partner.
  Ref<BattleUI> battleUI;
  std::string StartSound;  // sound asset for the start of each fight
  Ref<CameraShake> CameraShaker;
  Ref<CameraZoom> CameraZoomComponent;
  Ref<SoulStoneObject> MySoulStoneObject;     // at the player's end of the field
  Ref<SoulStoneObject> EnemySoulStoneObject;  // at the other end of the field
  Ref<BattleResultPopup> resultPopup;
  Ref<SceneObject> MyAvatar, MyAvatar_Platform, UserAvatar, UserAvatar_Platform;
  int MyAvatarID = 0, UserAvatarID = 0;
  Ref<SceneObject> MyAvatarCutSceneObject, MyAvatarCutSceneUIObject;
  Ref<SceneObject> EnemyAvatarCutSceneObject, EnemyAvatarCutSceneUIObject;
  Ref<AvatarCutScene> MyAvatarCutSceneComponent, EnemyAvatarCutSceneComponent;
  int BossMonsterHP = 0, BossMonsterMaxHP = 0;
  List<Ref<Slot>> array;              // the slots of the hand; set by BeginDrawSequence, but never read
  Ref<Motion> CardCreateSequence;     // the flight of the newest bought card into the hand
  bool SendLogEnterComplete = false;  // the start of the battle was reported to analytics

  // ---- names of effects, set by PreloadBattle ----
  std::string SoulPointEffectName, SoulPointHitEffectName, SoulAttackEffectName, SoulAttackHitEffectName,
      BattleRoundSoulAttackEffectName;
  std::string CardReloadEffectName, ChainLightningProjectTileEffectName;
  std::string MyAvatarSoulChargeEffectName, EnemyAvatarSoulChargeEffectName, MyAvatarFullSoulChargeEffectName,
      EnemyAvatarFullSoulChargeEffectName;
  std::map<int, std::string> m_SupportEffectName, m_UtilEffectName;  // effects of support and utility cards, by card id

  // ---- the motion of a drawn card; times in seconds ----
  float cardCreateMoveCenterTime = 0.085f;  // the card flies to the centre of the screen
  float cardCreateCenterWaitTime = 0.85f;   // it waits there; a bought card only half as long, except in the tutorial
  float cardCreateMoveDeckTime = 0.085f;    // it flies into the hand
  float cardLostCenterWaitTime = 0.4f;      // if the hand is full, it waits only this long, and disappears

  static BattleManager& Instance();                // adds a BattleManager to the scene if there is none
  static Ref<BattleManager> Current();             // empty outside a battle
  static bool IsMaze() { return UsesPveRules(); }  // on clients, UsesPveRules() is true only in mazes

  // ---- the start of the battle (battle_manager.cpp) ----
  FightContext context() const override;
  void OnStart() override;
  void InitTutorial();
  void InitData();
  void InitMap();
  void InitializeMyBattleUserInfo();
  void InitializeEnemyBattleUserInfo();

  // ---- emoticons, soul points, shadows, and the number of units in co-op ----
  int GetMyEmoticonCount() const;
  int GetMyEmoticonID(int index) const;  // 0 if the player has no emoticon with this index
  int MaxSoulPoint() const { return SPGaugePoint * 5; }
  void SetShadow(bool has_shadow);
  bool IsEnableIncreaseCoopModeCharacterBatchCount() const;  // whether players may place one more unit after this round
  void IncreaseCoopModeCharacterBatchCount();                // not used at present

  // ---- rounds (battle_manager_rounds.cpp) ----
  void OnFixedStep() override;
  void AddBattleStateCommandInfo(BattleStateCommandInfo command);
  void ProcessBattleStateCommand();
  void RefreshRoundInfo(int round);
  void SetClearBattleRoundRecordInfo();
  bool CheckArrangement() const;  // the player may place one more character
  int GetCurrnetRound() const { return m_iBattleRound; }
  bool IsLastRound() const { return m_iBattleRound >= m_iMaxBattleRound; }
  void RecvBattleZoneLoadComplete(const NetworkVeltrane::S2C_Battle_Zone_Load_Complete&);
  void RecvRoundInfo(const NetworkVeltrane::S2C_Battle_Zone_Round_Info& data);  // for a player who reconnects

  // ---- units and their entry (battle_manager_entry.cpp) ----
  void RecvCreateCharacter(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& data);
  // Creates the units of the current fight for a player who has reconnected.
  void RecvEnterCharacter(const NetworkVeltrane::S2C_Battle_Zone_Enter_Character& data);
  void ReleaseAllCharacter();
  void SetApplyBurningBuff();  // not used at present
  void RecvBattleZoneUserEnter(const NetworkVeltrane::S2C_Battle_Zone_User_Enter&) {}
  void RecvBattleZoneUserExit(const NetworkVeltrane::S2C_Battle_Zone_User_Exit&) {}

  // ---- fights that the server calculates ----
  void AddBattleCommandPacket(BattleCommand command, float play_time, std::shared_ptr<const void> packet);
  void ProcessBattleCommandPacket();
  // True while events are applied that arrived late, for example over a bad connection. They change the units,
  // but show no numbers, hits or shots, since these would all appear at once.
  bool IsCatchingUp = false;

  // ---- fights that this client calculates (battle_manager_fight.cpp) ----
  virtual void ProcessPVEBattleAI();
  RoundResultType PlayBattelRoundResultEffect(BattleResultType result);
  void PlayPerfectWinEffect();

  // ---- traps (battle_manager_cards.cpp) ----
  void CreateTrap(const Shared<BattleTrap>& info, BattleLocationType user_location_type) override;
  void ShowTrapState(const BattleTrap& trap, BattleTrapStateType state) override;
  void RecvBattleZonePlacementBattleTrap(const NetworkVeltrane::S2C_Battle_Zone_Placement_BattleTrap& data);

  // ---- cards (battle_manager_cards.cpp) ----
  // Puts the card from the server's message into the slot. This is also necessary if the server has refused the
  // player's request, so that the slot gets its old card back.
  void RefreshCardSlotInfo(Ref<Slot> slot, const NetworkVeltrane::BattleCardInfo* info);
  // Does the same as RefreshCardSlotInfo.
  void RefreshCardDeckSlotInfo(Ref<Slot> slot, const NetworkVeltrane::BattleCardInfo* info);
  void RecvCardSwap(const NetworkVeltrane::S2C_Battle_Zone_Card_Swap& data);
  void RecvCardAddSupport(const NetworkVeltrane::S2C_Battle_Zone_Card_AddSupport& data);
  void RecvCardCombine(const NetworkVeltrane::S2C_Battle_Zone_Card_Combine& data);
  void RecvCardDelete(const NetworkVeltrane::S2C_Battle_Zone_Card_Delete& data);
  void OnRecvCardCreateResult(const NetworkVeltrane::S2C_Battle_Zone_Card_Create& data);
  void OnRecvBattleZoneCardChanged(const NetworkVeltrane::S2C_Battle_Zone_Card_Changed& data);
  void RecvBattleZonePlacementUtilResult(const NetworkVeltrane::S2C_Battle_Zone_Placement_UtilCard& data);
  // Shows a bought card at the centre of the screen, and then puts it into the hand. If `waits_long_at_centre` is true,
  // the card stays at the centre for the whole cardCreateCenterWaitTime, like the cards that are dealt at the start of
  // a round. Otherwise, it stays there for half of this time.
  void CreateCard(int slot, int card_id, int card_grade, int card_level, bool waits_long_at_centre);
  bool IsPlayCardCreateEffect() const;

  // ---- soul points (battle_manager_souls.cpp) ----
  // is_gift: the points are a gift from the partner.
  void AddBattleUserSoulPoint(int uaid, int add_soul_point_value, bool is_gift);
  void RecvBattleZoneUpdateSoulPoint(const NetworkVeltrane::S2C_Battle_Zone_Update_SoulPoint& data);
  // from_uaid: the partner who has given the points, or 0.
  void UpdateSoulPoint(const Shared<BattleUserInfo>& user_info, int previous_soul_point, int final_soul_point,
      int final_charge_point, int from_uaid);
  bool IsEnableSoulCharge(bool show_error_message) const;
  bool IsEnableSoulGive(bool show_error_message) const;
  void ShowRecvSoulPointEffect();
  void RefreshBattleUserSoulPointUI(bool reset_soul_point);  // if reset_soul_point is set, shows 0 soul points

  // ---- results (battle_manager_results.cpp) ----
  void RecvBattleZoneRoundResult(const NetworkVeltrane::S2C_Battle_Zone_Round_Result& data);
  void RecvBattleZoneBattleResult(Shared<const NetworkVeltrane::S2C_Battle_Zone_Battle_Result> data);
  void RecvBattleZonePVPBattleResult(Shared<const NetworkVeltrane::S2C_Battle_Zone_PVPBattle_Result> data);
  void RecvBattleZoneGiveup(const NetworkVeltrane::S2C_Battle_Zone_Giveup& data);
  void RecvBattleZoneRoundReward(const NetworkVeltrane::S2C_Battle_Zone_RewardBattleRound& data);
  void RecvBattleZoneErrorNotify(const NetworkVeltrane::S2C_Battle_Zone_Error_Notify&) {}
  // is_hard_round: this was a hard round, in which the winner's soul charges also hurt the loser.
  // is_defeated: the player has no life left.
  Routine ResultEffect(BattleResultType result_type, bool is_hard_round, UserRoundResultInfo my_result_info,
      UserRoundResultInfo enemy_result_info, bool is_defeated);
  void ResultAni(
      BattleResultType result_type, bool is_hard_round, bool is_defeated, int my_soul_charged, int enemy_soul_charged);
  Routine ProcessPVEBattleZoneResult(Shared<const NetworkVeltrane::S2C_Battle_Zone_Battle_Result> data);
  Routine ProcessPVPBattleZoneResult(Shared<const NetworkVeltrane::S2C_Battle_Zone_PVPBattle_Result> data);

  // ---- intro, cut scenes and attacks on the soul stones (battle_manager_effects.cpp) ----
  Routine VersusAction();
  void ReportLoaded();  // tells the server that the client has loaded the battle
  // Shows how the winner of a round attacks the loser's soul stone.
  Routine ResultNolloAttackEffect(BattleResultType result_type, bool is_hard_round, UserRoundResultInfo my_result_info,
      UserRoundResultInfo enemy_result_info);
  Routine PlayMySoulChargeAttackCutScene(int attack_damage, int max_energy);
  Routine PlayEnemySoulChargeAttackCutScene(int attack_damage, int max_energy);
  void PreLoadAvatarCutScenePrefab(int avatar_id, bool is_my_avatar);
  void CloseMyAvatarCutScene();
  void CloseEnemyAvatarCutScene();
  Routine MonsterCardCreateEffect(List<int> monster_card_slot_list);
  void PlayCameraShake(ShakeModeType camera_shake_mode);  // does nothing if the player has switched off shaking
  void PlayCameraZoom(CameraZoomType zoom_type);
  CameraZoomType GetCurrentCameraZoomType() const;

  // ---- soul stones and the maze's boss (battle_manager_boss.cpp) ----
  // Also creates the display of the round's damage (BattleRoundRecord), because its position depends on the soul stone.
  void SetMySoulStoneObject(Ref<SoulStoneObject> soul_stone);
  void SetBossMonsterInfo(int max_hp);
  void UpdateBossMonsterHP(int lost_hp, bool is_round_result_update) override;
  void MoveBossToField();
  void ShowBossMonsterHUD();
  void SetBossMonsterDie();
  void OnUnitDeath(const BattleCharacter& unit) override;

 private:
  bool UpdateBanners();
  void ProcessSetUp();
  void ProcessFightTime();
  void ShowFightTime();
  void RemoveUnitsAndTraps();  // also removes the effects and the countdown of the fight
  void ClearBoard();
  void ChangeRoundIfNew(const BattleStateCommandInfo& command);
  void ShowEnemyCardCount(const BattleStateCommandInfo& command);
  void BeginFight(const BattleStateCommandInfo& command);
  void EnterSetUpState();
  void BeginSetUp(const BattleStateCommandInfo& command);
  void DrawCards(const BattleStateCommandInfo& command);
  Motion& BeginDrawSequence(bool waits_long_at_centre);
  void RefreshCoopBatchCount(int round);

  void AddMonsters(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& message);
  void PlaceMonsterCard(const BattleCharacter& unit);
  void SaveCardForNextRound(const BattleCharacter& unit);

  void RequestState();
  void ClearBattle();

  // For a player who has reconnected during the battle, or whose phone was locked.
  void RestoreCards(const NetworkVeltrane::S2C_Battle_Zone_Round_Info& data);
  void RestoreSoulPoints(const NetworkVeltrane::S2C_Battle_Zone_Round_Info& data);
  void RestoreLife(const NetworkVeltrane::S2C_Battle_Zone_Round_Result& data);

  void ShowIntro();
  static bool IsMyWin(BattleResultType result);
  List<Ref<BattleCharacter>> LivingUnits() const;
  Ref<BattleCharacter> LivingBoss() const;
  void ReduceLife(bool is_my_life, int damage, int max_life);
  void ShowCoopDefeat(int my_damage, int partner_damage);
  Routine AttackSoulStone(bool is_my_stone, int damage, int max_life);
  // max_life: the maximum life of the player who is attacked.
  Routine AttackWithSoulCharges(bool is_my_attack, int damage, int max_life);
  void SetCutSceneVisible(bool is_mine, bool is_visible);

  void ShowSoulPoint(const BattleUserInfo& user, bool is_gift);
  void ShowSoulCharges(const BattleUserInfo& user);
  void PrepareScreenForResult();
  void ShowAvatarResults(bool won, bool other_won);
  void StopRoundResultEffect();
  void CloseMenusAndEffects();
  void ReportResult(bool won, int trophy_count) const;

  Ref<Slot> SlotAt(CardSlotType kind, int index) const;  // empty if there is no such slot
  void ShowUsedUtilCard(int id, int grade, int cell);
  void PlaySoundAsset(const std::string& path);
  Vector2 ScreenPosition(const Ref<SceneObject>& anchor) const;

  double last_step_time_ = engine::Clock::real;
  bool has_reported_loaded_ = false;  // since ReportLoaded, the server sends messages about the battle
  // The number of calls of RequestState that the server has not answered yet. It can be 2 if the phone is locked again
  // before the answer. Until the last answer, the client ignores the messages about what has happened meanwhile.
  int awaited_states_ = 0;
  Ref<RunningRoutine> round_result_effect_;  // ResultEffect, or the delay before it; empty if neither is running

  static inline Ref<BattleManager> instance;
};

inline BattleManager& Battle() { return BattleManager::Instance(); }

// Called while the loading screen is visible. Creates the units and effects that the battle will need, so that the game
// doesn't stop for a moment when one of them first appears.
void PreloadBattle();
// The part of PreloadBattle for the effects that all battles need. Also sets their names in `battle`.
void PreloadBattleEffects(BattleManager& battle);
