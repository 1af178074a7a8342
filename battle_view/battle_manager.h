#pragma once
#include <deque>
#include <map>

#include "battle/fight.h"
#include "battle_view/battle_command_info.h"
#include "battle_view/battle_state_command_info.h"
#include "engine/motion.h"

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

// The battle that a player sees: its rounds, cards and souls, what the server says of them, and its screen. It belongs
// to the battle's scene.
class BattleManager : public Fight {
 public:
  // ---- who and what is here ----
  std::deque<BattleStateCommandInfo> m_ConQueueBattleStateCommandPacket;  // each waits for a fixed step of its own
  std::deque<BattleCommandInfo> m_ConQueueBattleCommandPacket;            // all wait for the fight's next one

  // ---- the round ----
  BattleGameState m_eCurrentBattleState{};
  bool RoundBattleEnd = false;  // its fight has been judged
  int m_iBattleRound = 0, m_iMaxBattleRound = 21;
  BattleRoundType m_eCurrentRoundType{};
  int SPGaugePoint = 72;  // soul points of a cell of the gauge: the price of a card, or of a charge
  int CardSetupTime = 0;  // seconds, as all times
  float PassedCardSetupTime = 0;
  int WaitTime = 15;  // left of the set-up
  bool ShowRoundLimitTimeCountdown = false;
  bool m_bResetBattleRound = false;
  bool m_bRecvRandomCardDeck = false;         // the round's cards are there
  bool m_bDrawCardEffectComplete = false;     // and all have seen them come: the countdown waits for both
  bool m_bEnablePVEAIProcessRoundEnd = true;  // no fight runs now
  int MaxArrangement = 5;                     // characters that a player may place
  int CoopModeCharacterBatchCount = 0;        // the same for this round, when two play together
  bool CompleteAutoProcess = false;           // the agent has played this set-up
  bool IsEnterBurningTimeState = false;
  int EnterBurningTime = 0;

  // ---- counts ----
  int CardCreateCount = 0, CardDestroyCount = 0, SoulChargeCount = 0, SoulGiveCount = 0;  // the player's
  bool UsedAutoBattle = false;

  // ---- what is seen; each registers itself when it starts ----
  Ref<BattleUI> battleUI;
  std::string StartSound;  // asset
  Ref<CameraShake> CameraShaker;
  Ref<CameraZoom> CameraZoomComponent;
  Ref<SoulStoneObject> MySoulStoneObject, EnemySoulStoneObject;  // the second is the partner's, or the boss's
  Ref<BattleResultPopup> resultPopup;
  Ref<SceneObject> MyAvatar, MyAvatar_Platform, UserAvatar, UserAvatar_Platform;
  int MyAvatarID = 0, UserAvatarID = 0;
  Ref<SceneObject> MyAvatarCutSceneObject, MyAvatarCutSceneUIObject;
  Ref<SceneObject> EnemyAvatarCutSceneObject, EnemyAvatarCutSceneUIObject;
  Ref<AvatarCutScene> MyAvatarCutSceneComponent, EnemyAvatarCutSceneComponent;
  int BossMonsterHP = 0, BossMonsterMaxHP = 0;
  List<Ref<Slot>> array;  // the hand, while cards fly into it
  Ref<Motion> CardCreateSequence;
  bool SendLogEnterComplete = false;

  // Names of pooled effects.
  std::string SoulPointEffectName, SoulPointHitEffectName, SoulAttackEffectName, SoulAttackHitEffectName,
      BattleRoundSoulAttackEffectName;
  std::string CardReloadEffectName, ChainLightningProjectTileEffectName;
  std::string MyAvatarSoulChargeEffectName, EnemyAvatarSoulChargeEffectName, MyAvatarFullSoulChargeEffectName,
      EnemyAvatarFullSoulChargeEffectName;
  std::map<int, std::string> m_SupportEffectName, m_UtilEffectName;  // by card id

  // A new card flies to the middle, rests, and flies into the hand; one without room there rests and is lost.
  float cardCreateMoveCenterTime = 0.085f, cardCreateCenterWaitTime = 0.85f, cardCreateMoveDeckTime = 0.085f;
  float cardLostCenterWaitTime = 0.4f;

  static BattleManager& Instance();     // the scene's, or one made there
  static Ref<BattleManager> Current();  // none outside a battle: its late messages are dropped

  // ---- set-up (battle_manager.cpp) ----
  FightSeat seat() const override;
  void OnStart() override;
  void InitTutorial();
  void InitData();
  void InitMap();
  void InitializeMyBattleUserInfo();
  void InitializeEnemyBattleUserInfo();

  // ---- look-ups and small rules; empty when there is none ----
  int GetMyEmoticonCount() const;
  int GetMyEmoticonID(int index) const;  // 0 when there is none
  int MaxSoulPoint() const { return SPGaugePoint * 5; }
  void SetShadow(bool Shadow);
  bool IsEnableIncreaseCoopModeCharacterBatchCount() const;
  void IncreaseCoopModeCharacterBatchCount();

  // ---- rounds (battle_manager_rounds.cpp) ----
  void OnFixedStep() override;
  void AddBattleStateCommandInfo(BattleStateCommandInfo command);
  void ProcessBattleStateCommand();
  void RefreshRoundInfo(int round);
  void SetClearBattleRoundRecordInfo();
  bool CheckArrangement() const;  // the player may place one more
  int GetCurrnetRound() const { return m_iBattleRound; }
  bool IsLastRound() const { return m_iBattleRound >= m_iMaxBattleRound; }
  void RecvRoundInfo(const NetworkVeltrane::S2C_Battle_Zone_Round_Info& RecvData);  // for who comes back

  // ---- units and their entry (battle_manager_entry.cpp) ----
  void RecvCreateCharacter(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& RecvData);
  void RecvEnterCharacter(const NetworkVeltrane::S2C_Battle_Zone_Enter_Character& RecvData);
  void ReleaseAllCharacter();
  void SetApplyBurningBuff();
  void RecvBattleZoneUserEnter(const NetworkVeltrane::S2C_Battle_Zone_User_Enter&) {}
  void RecvBattleZoneUserExit(const NetworkVeltrane::S2C_Battle_Zone_User_Exit&) {}
  void RecvBattleZoneLoadComplete(const NetworkVeltrane::S2C_Battle_Zone_Load_Complete&) {}

  // ---- the server's fight ----
  void AddBattleCommandPacket(BattleCommand command, float playTime, std::shared_ptr<const void> packet);
  void ProcessBattleCommandPacket();

  // ---- the fight that is decided here (battle_manager_fight.cpp) ----
  virtual void ProcessPVEBattleAI();
  RoundResultType PlayBattelRoundResultEffect(BattleResultType eResult);
  void PlayPerfectWinEffect();

  // ---- traps (battle_manager_cards.cpp) ----
  void CreateTrap(const Shared<BattleTrap>& info, BattleLocationType eUserLocationType) override;
  void ShowTrapState(const BattleTrap& trap, BattleTrapStateType state) override;
  void RecvBattleZonePlacementBattleTrap(const NetworkVeltrane::S2C_Battle_Zone_Placement_BattleTrap& RecvData);

  // ---- cards (battle_manager_cards.cpp) ----
  // Answers rewrite all slots that they name, also when the server refused.
  void RefreshCardSlotInfo(Ref<Slot> RefreshCardSlot, const NetworkVeltrane::BattleCardInfo* RefreshCardInfo);
  void RefreshCardDeckSlotInfo(Ref<Slot> RefreshCardSlot, const NetworkVeltrane::BattleCardInfo* RefreshCardInfo);
  void RecvCardSwap(const NetworkVeltrane::S2C_Battle_Zone_Card_Swap& RecvData);
  void RecvCardAddSupport(const NetworkVeltrane::S2C_Battle_Zone_Card_AddSupport& RecvData);
  void RecvCardCombine(const NetworkVeltrane::S2C_Battle_Zone_Card_Combine& RecvData);
  void RecvCardDelete(const NetworkVeltrane::S2C_Battle_Zone_Card_Delete& RecvData);
  void OnRecvCardCreateResult(const NetworkVeltrane::S2C_Battle_Zone_Card_Create& RecvData);
  void OnRecvBattleZoneCardChanged(const NetworkVeltrane::S2C_Battle_Zone_Card_Changed& RecvData);
  void RecvBattleZonePlacementUtilResult(const NetworkVeltrane::S2C_Battle_Zone_Placement_UtilCard& RecvData);
  void CreateCard(int slot, int cardId, int cardGrade, int cardLevel, bool IsRoundRandomCard);
  bool IsPlayCardCreateEffect() const;

  // ---- soul points (battle_manager_souls.cpp) ----
  void AddBattleUserSoulPoint(int iUAID, int AddSoulPointValue, bool IsRecvFromUser);
  void RecvBattleZoneUpdateSoulPoint(const NetworkVeltrane::S2C_Battle_Zone_Update_SoulPoint& RecvData);
  void UpdateSoulPoint(const Shared<BattleUserInfo>& userInfo, int PrevSoulPoint, int FinalSoulPoint,
      int FinalChargePoint, int FromUAID);
  bool IsEnableSoulCharge(bool ShowErrorMessage) const;
  bool IsEnableSoulGive(bool ShowErrorMessage) const;
  void ShowRecvSoulPointEffect();
  void RefreshBattleUserSoulPointUI(bool ResetSoulPoint);

  // ---- results (battle_manager_results.cpp) ----
  void RecvBattleZoneRoundResult(const NetworkVeltrane::S2C_Battle_Zone_Round_Result& RecvData);
  void RecvBattleZoneBattleResult(Shared<const NetworkVeltrane::S2C_Battle_Zone_Battle_Result> RecvData);
  void RecvBattleZonePVPBattleResult(Shared<const NetworkVeltrane::S2C_Battle_Zone_PVPBattle_Result> RecvData);
  void RecvBattleZoneGiveup(const NetworkVeltrane::S2C_Battle_Zone_Giveup& RecvData);
  void RecvBattleZoneRoundReward(const NetworkVeltrane::S2C_Battle_Zone_RewardBattleRound& RecvData);
  void RecvBattleZoneErrorNotify(const NetworkVeltrane::S2C_Battle_Zone_Error_Notify&) {}
  Routine ResultEffect(BattleResultType ResultType, bool IsBattleRound, UserRoundResultInfo MyResultInfo,
      UserRoundResultInfo EnemyResultInfo, bool bResetSoulPoint);
  void ResultAni(
      BattleResultType resultType, bool IsBattleRound, bool RestSoulPoint, int MySoulCharged, int EnemySoulCharged);
  Routine ProcessPVEBattleZoneResult(Shared<const NetworkVeltrane::S2C_Battle_Zone_Battle_Result> RecvData);
  Routine ProcessPVPBattleZoneResult(Shared<const NetworkVeltrane::S2C_Battle_Zone_PVPBattle_Result> RecvData);

  // ---- intro, cut scenes and attacks on the stones (battle_manager_effects.cpp) ----
  Routine VersusAction();
  Routine ResultNolloAttackEffect(BattleResultType ResultType, bool IsBattleRound, UserRoundResultInfo MyResultInfo,
      UserRoundResultInfo EnemyResultInfo);
  Routine PlayMySoulChargeAttackCutScene(int AttackDamage, int MaxEnergy);
  Routine PlayEnemySoulChargeAttackCutScene(int AttackDamage, int MaxEnergy);
  void PreLoadAvatarCutScenePrefab(int AvatarID, bool IsMyAvatar);
  void CloseMyAvatarCutScene();
  void CloseEnemyAvatarCutScene();
  Routine MonsterCardCreateEffect(List<int> MonsterCardSlotList);
  void PlayCameraShake(ShakeModeType eCameraShakeMode);  // unless the player wants none
  void PlayCameraZoom(CameraZoomType ZoomType);
  CameraZoomType GetCurrentCameraZoomType() const;

  // ---- stones and the maze's boss (battle_manager_boss.cpp) ----
  void SetMySoulStoneObject(Ref<SoulStoneObject> TempObject);
  void SetBossMonsterInfo(int MaxHP);
  void UpdateBossMonsterHP(int ChangeHP, bool IsRoundResultUpdate) override;
  void ShowBossMonsterEntry();
  void ShowBossMonsterHUD();
  void SetBossMonsterDie();
  void ShowFall(const BattleCharacter& unit) override;

 private:
  bool WaitsForBanner();
  void ProcessSetUp();
  void ProcessFightTime();
  void ShowFightTime();
  void ClearBoard();
  void ChangeRound(const BattleStateCommandInfo& command);
  void ShowEnemyHand(const BattleStateCommandInfo& command);
  void BeginFight(const BattleStateCommandInfo& command);
  void EnterSetUp();
  void BeginSetUp(const BattleStateCommandInfo& command);
  void DrawCards(const BattleStateCommandInfo& command);
  Motion& NewDrawSequence(bool IsRoundRandomCard);
  void RefreshBatchCount(int round);

  void PlaceMonsterCard(const BattleCharacter& unit);
  void SaveCard(const BattleCharacter& unit);

  void ShowVersus();
  static bool IsMyWin(BattleResultType result);
  List<Ref<BattleCharacter>> LivingUnits() const;
  Ref<BattleCharacter> LivingBoss() const;
  void Hurt(bool me, int damage, int max);
  Routine AttackStone(bool mine, int damage, int max);
  Routine SoulChargeAttack(bool mine, int damage, int max);
  void ShowCutScene(bool mine, bool shown);

  void ShowSoulPoint(const BattleUserInfo& user, bool IsRecvFromUser);
  void PrepareResult();
  void ShowWinner(bool me, bool other);
  void CloseScreen();
  void ReportResult(bool won, int trophies) const;

  // None when there is no such place, or nobody looks on.
  Ref<Slot> SlotAt(CardSlotType kind, int index) const;
  void ShowUtilCard(int id, int grade, int cell);
  void PlayClip(const std::string& path);
  Vector2 ScreenPlace(const Ref<SceneObject>& anchor) const;

  static inline Ref<BattleManager> instance;
};

inline BattleManager& Battle() { return BattleManager::Instance(); }

// Fills the pools with one of each thing that the battle will need, while the loading screen is up.
void PreloadBattle();
void PreloadBattleEffects(BattleManager& battle);  // those that every battle has, and their names
