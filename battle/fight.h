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

enum class AttackCheckType { AttackEnable, AttackDisable, Wait };  // Wait: the target is walking into the attack range

// What the rules of a fight must know about the battle, and about the player at this device. The defaults are for the
// server (BattleReferee).
struct FightContext {
  // PVE stands for mazes, and many rules only apply to this type. The server calculates all fights with these rules, so
  // it uses PVE even for duels.
  ::BattleZoneType BattleZoneType = ::BattleZoneType::PVE;
  int uaid = 0;  // the player's account id
  BattleTeamType team = BattleTeamType::Red;
  BattleLocationType location = BattleLocationType::South;
  bool tutorial = false, simulated = false;  // simulated: a fight in the balance simulator (SimulateManager)
};

// A fight without its display: participants, units and traps, and the rules that advance them step by step.
class Fight : public Component {
 public:
  List<Shared<BattleUserInfo>> m_BattleUserInfo;
  List<Ref<BattleCharacter>> m_listCharacterInfo;  // all units of the current round, including dead ones
  List<Shared<BattleTrap>> m_BattleTrapInfoList;
  Shared<const TBL::BATTLEROUNDRESULTDATA> CurrentBattleRoundResultDataTB;
  float BattleRoundLimitTime = 0;               // seconds that a fight may last; 0: no limit
  float fBattlePlayTime = 0;                    // seconds since the fight began
  bool m_bEnablePVEAIProcess = false;           // see IsFightCalculatedHere()
  bool m_bCompletePostBattleProcess = false;    // the teleports and jumps at the start of this fight are done
  bool m_bPrevProcessBattleTrap = false;        // true in the first second of a fight with traps: only the traps act
  float m_fPrevProcessBattleTrapDelayTime = 0;  // seconds for which m_bPrevProcessBattleTrap has been true
  int m_iRedTeamDeathCount = 0, m_iBlueTeamDeathCount = 0;  // counted only if UsesPveRules()
  int RedTeamManCharacterCount = 0, RedTeamWomanCharacterCount = 0, BlueTeamManCharacterCount = 0,
      BlueTeamWomanCharacterCount = 0;
  bool shadow = true;  // units cast shadows

  static Ref<Fight> Current();                     // the fight in the scene, or empty
  static Fight& Instance() { return *Current(); }  // throws if there is no fight

  virtual FightContext context() const { return {}; }

  // True in mazes, and always on the server (see FightContext).
  static bool UsesPveRules() { return ::IsMaze(Instance().context().BattleZoneType); }
  // True if this program calculates the fight: always on the server, and on the client in mazes, in the tutorial and in
  // the simulator. In all other battles, the client only shows the fight that the server has calculated.
  bool IsFightCalculatedHere() const { return m_bEnablePVEAIProcess; }
  static bool IsTutorial() { return Instance().context().tutorial; }
  static bool IsCoop() { return ::IsCoop(Instance().context().BattleZoneType); }

  // ---- participants and units ----
  Shared<BattleUserInfo> GetBattleUserInfo(int uaid) const;
  Shared<BattleUserInfo> GetMyBattleUserInfo() const;
  // The opponent in a duel, or the partner in co-op. Null in a maze, where the player is alone. In the simulator, the
  // owner of the enemies.
  Shared<BattleUserInfo> GetAnotherBattleUserInfo() const;
  Ref<BattleCharacter> GetCharacter(int character_id) const;
  int GetCharacterIDInPosition(const Vector3& position) const;  // -1: no living unit stands exactly there
  AttackCheckType CheckAttackEnable(Ref<BattleCharacter> attacker, Ref<BattleCharacter> target) const;
  BattleResultType CheckBattleRoundResult() const;
  std::pair<int, int> GetLiveCharacterCount() const;  // number of allies, number of enemies
  int GetMyLiveCharacterCount() const;                // the player's own units
  int GetLiveEnemyCharacterCount(Ref<BattleCharacter> character) const;
  Ref<BattleCharacter> GetBattleCharacterByCellIndex(int cell_index) const;
  Ref<BattleCharacter> FindEnemyCharacter(Ref<BattleCharacter> character) const;
  int GetBattleCharacterTeleportCellIndex(Ref<BattleCharacter> teleport_character) const;

  // ---- rules ----
  void AddRedTeamDeathCount() { ++m_iRedTeamDeathCount; }
  void AddBlueTeamDeathCount() { ++m_iBlueTeamDeathCount; }
  void SetBattleZoneCharacterGenderInfo(const NetworkVeltrane::S2C_Battle_Zone_Character_GenderInfo& data);
  void SetBattleZoneCharacterGenderInfo(int red_man, int red_woman, int blue_man, int blue_woman);
  // Returns the soul points that the player gets when a unit dies. For the player's own units, pass the player as
  // `owner`, because the player's masteries can add points. For all other units, pass null.
  int GetSoulPointPerPawnCharacter(const Shared<BattleUserInfo>& owner) const;
  // Returns the participant whose masteries strengthen a unit. By default, this is the player for allies, and nobody
  // for enemies.
  virtual Shared<BattleUserInfo> GetMasteryOwner(const BattleCharacter& unit) const;
  float GetMasterySkillAppliedValue(Ref<BattleCharacter> character, E_MASTERYTYPE type, float value) const;

  // ---- units (fight_units.cpp) ----
  Ref<BattleCharacter> CreateCharacter(int character_id, int card_id, int card_grade, int card_level);
  void ApplyUserMasterySkillToCharacterStat(
      Ref<BattleCharacter> apply_character, bool is_monster, bool is_boss_monster);
  virtual void CharacterDie(int character_id, int cell_index, bool is_suicide_bombing, int soul_point, int uaid);
  // AddUnit and CreateAndPlaceUnit create the unit that a server's message describes, and return empty if this is not
  // possible. AddUnit also calls GiveCardsAndBuffs and FillHealthAndSetSkillPoints.
  Ref<BattleCharacter> AddUnit(const NetworkVeltrane::CharacterInfo& entry);
  Ref<BattleCharacter> CreateAndPlaceUnit(const NetworkVeltrane::CharacterInfo& entry, int cell);
  void GiveCardsAndBuffs(BattleCharacter& unit, const NetworkVeltrane::CharacterInfo& entry);
  // Gives the unit full health, and the skill points from the message. update_tick_marks: also redraws the tick marks
  // on its health bar.
  static void FillHealthAndSetSkillPoints(
      BattleCharacter& unit, const NetworkVeltrane::CharacterInfo& entry, bool update_tick_marks);
  // Called when the fight begins. Shows all units, since monsters are hidden until then. Calls on_shown for each unit.
  void ShowAllUnits(engine::Callback<BattleCharacter&> on_shown);

  // ---- steps ----
  Action<const NetworkVeltrane::Packet&> OnReport;  // on the server: called with each message for the clients
  void ProcessBattleCharacterTeleport();
  void ProcessBattleCharacterJump();
  BattleResultType ProcessFight(float step);  // advances all traps and units by `step` seconds

  // ---- traps (battle_trap.cpp) ----
  void ProcessBattleTrap(float delta_time);
  void AddBattleTrap(int trap_id, int card_id, int grade, int level, int position_index, BattleTeamType trap_team_type,
      BattleLocationType user_location_type);  // does nothing if there is already a trap with this id
  void BattleTrapChangeState(int trap_id, BattleTrapStateType state);
  void DeleteAllBattleTrap();
  void RecvBattleZoneCreateBattleTrap(const NetworkVeltrane::S2C_Battle_Zone_Create_BattleTrap& data);

  // ---- display; BattleManager overrides these ----
  virtual void CreateTrap(const Shared<BattleTrap>&, BattleLocationType) {}
  virtual void ShowTrapState(const BattleTrap&, BattleTrapStateType) {}
  virtual void UpdateBossMonsterHP(int /*lost_hp*/, bool /*is_round_result_update*/) {}
  virtual void OnUnitDeath(const BattleCharacter&) {}  // called only if UsesPveRules()

 private:
  static inline Ref<Fight> current_;
};
