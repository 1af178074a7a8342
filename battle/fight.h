#pragma once
#include "battle/battle_user_info.h"
#include "engine/engine.h"
#include "tables/battle_tables.h"

class BattleCharacter;
class BattleTrap;

namespace NetworkVeltrane {
class Packet;
struct CharacterInfo;
struct S2C_Battle_Zone_Character_GenderInfo;
struct S2C_Battle_Zone_Create_BattleTrap;
}  // namespace NetworkVeltrane

enum class AttackCheckType { AttackEnable, AttackDisable, Wait };

// From where a fight is seen, and in what kind of battle. One that nobody sees is judged from the red side, in the
// south, by the rules of mazes: all of them are decided here.
struct FightSeat {
  ::BattleZoneType BattleZoneType = ::BattleZoneType::PVE;
  int uaid = 0;
  BattleTeamType team = BattleTeamType::Red;
  BattleLocationType location = BattleLocationType::South;
  bool tutorial = false, simulated = false;
};

// A fight by itself: who takes part, the units and traps on the board, and what happens to them step by step. Nobody
// has to look on.
class Fight : public Component {
 public:
  List<Shared<BattleUserInfo>> m_BattleUserInfo;
  List<Ref<BattleCharacter>> m_listCharacterInfo;  // of this round
  List<Shared<BattleTrap>> m_BattleTrapInfoList;
  Shared<const TBL::BATTLEROUNDRESULTDATA> CurrentBattleRoundResultDataTB;
  float BattleRoundLimitTime = 0;             // of a fight; 0: none
  float fBattlePlayTime = 0;                  // of the fight
  bool m_bEnablePVEAIProcess = false;         // this client decides the fight
  bool m_bCompletePostBattleProcess = false;  // this round's teleports and jumps are done
  bool m_bPrevProcessBattleTrap = false;      // only traps act, for a second
  float m_fPrevProcessBattleTrapDelayTime = 0;
  int m_iRedTeamDeathCount = 0, m_iBlueTeamDeathCount = 0;  // in a fight that this client decides
  int RedTeamManCharacterCount = 0, RedTeamWomanCharacterCount = 0, BlueTeamManCharacterCount = 0,
      BlueTeamWomanCharacterCount = 0;
  bool shadow = true;  // its units cast one

  static Ref<Fight> Current();                     // the scene's, or none
  static Fight& Instance() { return *Current(); }  // units ask only while they fight

  virtual FightSeat seat() const { return {}; }

  // What rules ask for. None follows from another: the tutorial is judged here and is no maze.
  static bool IsMaze() { return ::IsMaze(Instance().seat().BattleZoneType); }
  bool IsJudge() const { return m_bEnablePVEAIProcess; }  // this client decides the fight
  static bool IsTutorial() { return Instance().seat().tutorial; }
  static bool IsCoop() { return ::IsCoop(Instance().seat().BattleZoneType); }

  // ---- who is here; empty when there is none ----
  Shared<BattleUserInfo> GetBattleUserInfo(int uaid) const;
  Shared<BattleUserInfo> GetMyBattleUserInfo() const;
  Shared<BattleUserInfo> GetAnotherBattleUserInfo() const;  // opponent or partner; none in a maze
  Ref<BattleCharacter> GetCharacter(int characterID) const;
  int GetCharacterIDInPosition(const Vector3& position) const;  // -1: nobody alive stands exactly there
  AttackCheckType CheckAttackEnable(Ref<BattleCharacter> attacker, Ref<BattleCharacter> target) const;
  BattleResultType CheckBattleRoundResult() const;
  std::pair<int, int> GetLiveCharacterCount() const;  // without and with `Enemy`
  int GetMyLiveCharacterCount() const;                // the player's own
  int GetLiveEnemyCharacterCount(Ref<BattleCharacter> character) const;
  Ref<BattleCharacter> GetBattleCharacterByCellIndex(int iCellIndex) const;
  Ref<BattleCharacter> FindEnemyCharacter(Ref<BattleCharacter> Character) const;
  int GetBattleCharacterTeleportCellIndex(Ref<BattleCharacter> TeleportCharacter) const;

  // ---- rules ----
  void AddRedTeamDeathCount() { ++m_iRedTeamDeathCount; }
  void AddBlueTeamDeathCount() { ++m_iBlueTeamDeathCount; }
  void SetBattleZoneCharacterGenderInfo(const NetworkVeltrane::S2C_Battle_Zone_Character_GenderInfo& RecvData);
  void SetBattleZoneCharacterGenderInfo(int RedMan, int RedWoman, int BlueMan, int BlueWoman);
  int GetSoulPointPerPawnCharacter(const Shared<BattleUserInfo>& owner) const;
  // Whose masteries count for a unit: in a maze the player's for his own, and none for monsters.
  virtual Shared<BattleUserInfo> GetMasteryOwner(const BattleCharacter& unit) const;
  float GetMasterySkillAppliedValue(Ref<BattleCharacter> character, E_MASTERYTYPE type, float value) const;

  // ---- units (fight_units.cpp) ----
  Ref<BattleCharacter> CreateCharacter(int characterID, int cardID, int cardGrade, int cardLevel);
  void ApplyUserMasterySkillToCharacterStat(Ref<BattleCharacter> ApplyCharacter, bool IsMonster, bool IsBossMonster);
  virtual void CharacterDie(int characterID, int cellIndex, bool suicideBombing, int soulPoint, int uaid);
  Ref<BattleCharacter> Enter(const NetworkVeltrane::CharacterInfo& entry);  // as the server describes it, or none
  Ref<BattleCharacter> Enter(const NetworkVeltrane::CharacterInfo& entry, int cell);
  void Equip(BattleCharacter& unit, const NetworkVeltrane::CharacterInfo& entry);
  static void TakeOver(BattleCharacter& unit, const NetworkVeltrane::CharacterInfo& entry, bool new_rule);
  void ShowWaitingUnits(engine::Callback<BattleCharacter&> then);

  // ---- its steps ----
  Action<const NetworkVeltrane::Packet&> OnTold;  // hears all that a server would stream of it
  void ProcessBattleCharacterTeleport();
  void ProcessBattleCharacterJump();
  BattleResultType ProcessFight(float step);  // of all units and traps

  // ---- traps (battle_trap.cpp) ----
  void ProcessBattleTrap(float fDeltaTime);
  void AddBattleTrap(int iTrapID, int iTableID, int iGrade, int iLevel, int iPositionIndex,
      BattleTeamType eTrapTeamType, BattleLocationType eUserLocationType);  // one that is there stays
  void BattleTrapChangeState(int trapID, BattleTrapStateType state);
  void DeleteAllBattleTrap();
  void RecvBattleZoneCreateBattleTrap(const NetworkVeltrane::S2C_Battle_Zone_Create_BattleTrap& RecvData);

  // ---- for who looks on ----
  virtual void CreateTrap(const Shared<BattleTrap>&, BattleLocationType) {}
  virtual void ShowTrapState(const BattleTrap&, BattleTrapStateType) {}
  virtual void UpdateBossMonsterHP(int /*ChangeHP*/, bool /*IsRoundResultUpdate*/) {}
  virtual void ShowFall(const BattleCharacter&) {}  // in a maze

 private:
  static inline Ref<Fight> current_;
};
