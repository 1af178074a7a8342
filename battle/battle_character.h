#pragma once
#include <array>

#include "battle/apply_buff_info.h"
#include "battle/battle_ai_process.h"
#include "battle/battle_moves.h"
#include "battle/card_info.h"
#include "battle/managed_prefab.h"
#include "protocol/enums.h"

enum class CharacterState { IDLE, FOLLOW, ATTACK, SPECIAL_ATTACK, SKILL, JUMP, DIE, WIN, COMA, DRAGMOVE, NONE };

enum class CharacterStat {
  MaxHP,
  MaxSP,
  StartSP,
  IncreaseSP,
  MoveSpeed,
  AttackSpeed,
  AttackDamage,
  Amor,
  SkillAmor,
  CriticalStrikeChance,
  CriticalDamage,
  Max
};

// The owner of a unit, as seen from the player at this device. Alience: the player's partner in co-op.
enum class AllianceType { None, Enemy, Alience, Mine };

// The state of a unit in one fight. Units come from a pool and are reused, so Fight::CreateCharacter resets all these
// members.
struct BattleCharacterValues {
  // ---- identity ----
  int CharacterID = 0, CardID = 0, CardGrade = 0, CardLevel = 0;
  int StarCount = 0;  // number of stars on the health bar; equal to CardGrade
  int Gender = 0;     // 0: none, 1: man, 2: woman
  bool Enemy = false, BossMonster = false;
  BattleTeamType TeamType{};
  AllianceType BattleAllianceType{};
  List<CardInfo> SupportCards;

  // ---- state and stats ----
  bool Live = true;
  bool LastCharacter = true;           // this unit was the last living enemy when it died
  bool LastAllianceCharacter = false;  // this unit was the last living ally when it died; only set in mazes and co-op
  CharacterState State = CharacterState::NONE;
  Ref<BattleCharacter> Target;  // the target of the unit's latest attack or skill
  // SP: skill points. A unit uses its skill when it has MaxSP of them.
  int MaxHP = 100, HP = 100, ShieldHP = 0, MaxSP = 50, SP = 0;
  float AttackRange = 3;       // cells
  int m_iDeadSoulPoint = 0;    // soul points that a player gets when this unit dies
  int m_SoulPointGetUAID = 0;  // account id of the player who gets m_iDeadSoulPoint
  // A stat is the sum of its values in these two lists, see AddOriginStat.
  std::array<float, static_cast<size_t>(CharacterStat::Max)> m_arrOriginStat{}, m_arrExtendStat{};
  BattleAIProcess m_pkBattleAIProcess;  // decides what the unit does

  // ---- buffs ----
  List<Shared<ApplyBuffInfo>> m_ApplyBuffList;  // in the order in which the unit got them
  // Types of the buffs with E_REITERATIONTYPE::OneApply that the unit has had in this round. Such a buff works only
  // once in each round.
  List<E_BUFFTYPE> m_OneApplyBuffList;
  float m_fApplyHPDecreaseValue = 0;  // HPDecrease buffs reduce the MaxHP stat to this fraction; 0: no such buff
  bool onStun = false;
  // True in the step of the fight in which a Teleport or Jump buff takes effect. In this step, the unit does not act,
  // and enemies don't choose it as a target.
  bool m_bProcessTeleportBuff = false, m_bProcessJumpBuff = false;

  // ---- position and movement ----
  int CurrentGridIndex = -1;
  Vector3 MovingPosition;         // the centre of the next cell, to which the unit is walking
  Vector3 RotationPosition;       // the point to which the unit turns
  bool FindMovePosition = false;  // the unit is walking
  float MovingDistance = 0;       // distance from the previous cell to MovingPosition
  List<int> MovingPathList;       // the cells on the way to the target
  int MovingPathIndex = 0;        // index in MovingPathList of the next cell
  // In a dash, a skill moves the unit quickly to the skill's target.
  Vector3 m_vecDashPosition;  // the centre of the target's cell, where the dash ends; zero: no dash
  float m_fDashDurationTime = 0, m_fCurDashTime = 0;
  int m_iDashPositionIndex = -1;       // the target's cell
  int m_iDashAfterPositionIndex = -1;  // the free cell to which the unit moves after the dash
  PushEndInfo CharacterPushEndInfo;

  // ---- display ----
  bool InitBattleData = false;  // the unit has entered the battle
  // Not used: correctionAnimation is always false. If it were true, the next attack's animation would skip its first
  // correctionAnimationTime seconds.
  bool correctionAnimation = false;
  float correctionAnimationTime = 0;
};

// A unit on the board. In the client, the derived class BattleFigure displays it. The client calculates the fights in
// mazes and in the tutorial, and the game server calculates all others. In the program that calculates the fight,
// BattleAIProcess controls the unit. In a client that only displays the fight, the server's messages control it.
class BattleCharacter : public ManagedPrefab, public BattleCharacterValues {
 public:
  static constexpr int UnchangedSP = -1;  // value for the parameter `sp` of SetTakeDamage and SetTakeSkillDamage
  int CharacterGradeID = 0;               // not used; contains the card's id, or 1 for a monster

  void OnStart() override { ChangeCharacterState(CharacterState::IDLE); }
  void OnFrame() override;

  // ---- entering a battle ----
  virtual void InitializeBattleData() { InitBattleData = true; }
  List<int> SetApplySupportCard();  // gives the unit the buffs of its SupportCards; returns the BUFFDATA ids
  void SetActivePVEAIProcess(bool is_active, int card_id, int grade, int level, float attack_damage_factor);

  // ---- stats (battle_character_stats.cpp) ----
  void InitializeInfo();  // sets all stats and m_iDeadSoulPoint to 0
  // A stat is the sum of an origin value and an extended value. The card and the player's masteries determine the
  // origin value, and buffs determine the extended value. AttackSpeed is an exception: its origin value is always 1,
  // and the card, the masteries and buffs all change its extended value.
  void AddOriginStat(CharacterStat stat, float value) { m_arrOriginStat[static_cast<size_t>(stat)] += value; }
  void AddExtendStat(CharacterStat stat, float value) { m_arrExtendStat[static_cast<size_t>(stat)] += value; }
  float GetCharacterStatValue(CharacterStat stat) const;
  // Updates a stat when a buff's value changes from previous_value to new_value. If value_type is 2, both values are
  // fractions of the stat's origin value. Otherwise, they are amounts.
  void RefreshCharacterStatBuff(CharacterStat stat, float previous_value, float new_value, int value_type);
  void UpdateAttackSpeed();
  // The damage that buffs add to each of the skill's hit_count hits. A hit_count of 0 counts as 1.
  int GetAddSkillEffectValue(int skill_damage, int hit_count) const;
  // update_tick_marks: redraws the tick marks of the health bar even if max_hp has not changed.
  void RefreshCharacterHP(int hp, int max_hp, int shield_hp, bool update_tick_marks);
  void RefreshCharacterSP(int sp, int max_sp);

  // ---- states, walking and attacks (battle_character.cpp and battle_character_actions.cpp) ----
  virtual void ChangeCharacterState(CharacterState character_state);
  void ProcessCharacterStateUpdate(float delta_time);
  void SetWait(int cell_index);
  void SetCharacterMove(int position_index);  // places the unit's object on a cell; CurrentGridIndex stays the same
  void SetPosition(int position_index);       // places the unit on a cell, and sets CurrentGridIndex; ignores -1
  void SetMove(int move_cell_index);
  void SetAttack(Ref<BattleCharacter> target_character, float /*time*/);
  void SetSpecialAttack(Ref<BattleCharacter> target_character, float /*time*/);
  void SetSkillPlay(Ref<BattleCharacter> target, float /*time*/);
  void SetSkillCancel(int position_index);  // called when the unit's skill was cancelled; places the unit on the cell
  void SetWinPose(int position_index);
  void SetDie(bool /*is_suicide_bombing*/, int soul_point, int uaid);
  void CharacterBattleResultPose(int /*position_index*/, BattleResultPoseType pose_type);
  void SetTarget(Ref<BattleCharacter> target, bool rotate_immediately);
  void LookTarget();
  void ResetMovingPathInfo() {
    MovingPathList.clear();
    MovingPathIndex = 0;
  }

  // ---- actions from the tables, and their conditions (battle_character_table_actions.cpp) ----
  void ProcessBattleAction(int action_id);  // an ACTIONDATA id
  void ProcessCountAction();
  // Whether attacks and actions can target the unit. If check_hide is true, they can't target a unit with a Hide buff.
  bool IsEnableApplyBattleAction(bool check_hide) const;
  bool IsStateAbnormality() const;  // the unit is stunned, burning, silenced or the like
  static bool IsStateAbnormalityBuff(int buff_id);
  bool IsEnablePlaySkill(Ref<BattleCharacter> target_character) const;
  // Whether the visual effects of the unit's skill may continue. They must end if the unit is dead, stunned or has won.
  bool IsSkillEffectOnState() const;
  const List<int>& GetSkillApplyCellIndexList() const;

  // ---- damage and healing (battle_character_damage.cpp) ----
  // sp: the unit's new skill points, or UnchangedSP.
  // lag: seconds by which this client's fight is behind the server's. If the lag is long, the damage or healing
  // takes effect, but is not shown.
  void SetTakeDamage(int full_damage, Ref<BattleCharacter> attacker_character, bool is_critical,
      CharacterDamageType damage_type, int sp, bool is_buff_damage);
  void SetTakeSkillDamage(int full_damage, Ref<BattleCharacter> attacker_character, int skill_id, float lag,
      CharacterDamageType damage_type, bool is_cell_skill, int sp);
  void SetTakeHP(
      CharacterHealType heal_type, int hp, Ref<BattleCharacter> healer_character, int skill_or_buff_id, float lag);
  int ProcessDamage(int full_damage, bool is_skill_damage) const;  // returns the damage after its reduction by armour
  void SetSP(int sp);
  int GetIncreaseAfterSP(int increase_sp) const;  // the skill points that the unit would have after gaining increase_sp
  // A unit with a Revival buff does not die, but falls into a coma, and gets up after revival_time seconds.
  void SetComa(float revival_time, int revival_hp, int buff_id);
  void SetShield(int shield_hp);

  // ---- buffs (battle_character_buffs.cpp) ----
  // Gives the unit a buff or, if `take` is false, removes it. buff_value is only sent to the clients and displayed: the
  // strength of the buff comes from its row in the table.
  void TakeBuff(int buff_id, float buff_value, bool take);
  void RemoveBuff(int buff_id) { TakeBuff(buff_id, 0, false); }
  void AddApplyBuff(int buff_id);  // adds the buff, but not its visual effect
  // Called after a buff was added, changed or removed: updates the stat or the shield that the buff affects.
  // previous_value: the buff's previous value; 0 for a new buff. add: false if the buff was removed.
  void UpdateApplyBuffInfo(const ApplyBuffInfo& buff, float previous_value, bool add);
  void ProcessApplyBuff(float delta_time);
  void ProcessApplyBuffDotAction(ApplyBuffInfo& buff, float delta_time);  // repeats the buff's effect when it is due
  void DeleteApplyBuff(int buff_id);                                      // removes the buff, but not its visual effect
  // Removes the unit's buffs of this type. If several of them have the same id, removes only one of these.
  void DeleteApplyBuff(E_BUFFTYPE buff_type);
  void DeleteAllApplyBuff() { m_ApplyBuffList.clear(); }  // does not undo their changes of the stats
  void DeleteAllOneApplyBuff() { m_OneApplyBuffList.clear(); }
  bool CheckApplyBuff(E_BUFFTYPE buff_type) const;                     // ignores expired buffs
  bool CheckOneApplyBuff(E_BUFFTYPE buff_type) const;                  // whether m_OneApplyBuffList contains the type
  Shared<ApplyBuffInfo> GetApplyBuffInfo(E_BUFFTYPE buff_type) const;  // the first buff of the type, or empty
  Shared<ApplyBuffInfo> GetApplyBuffInfo(E_BUFFTYPE buff_type, E_REITERATIONTYPE reiteration_type) const;
  Shared<ApplyBuffInfo> GetApplyBuffInfo(int buff_id) const;
  Shared<ApplyBuffInfo> GetSameApplyBuffInfo(
      E_BUFFTYPE buff_type, BuffActionType buff_action_type, int value_type) const;
  List<int> GetAllApplyBuffInfo(E_BUFFTYPE buff_type) const;  // BUFFDATA ids, without duplicates
  int GetApplyBuffID(E_BUFFTYPE buff_type) const;             // 0: none
  int GetSameTypeApplyBuffCount(E_BUFFTYPE buff_type) const;
  // The sum of the values of all buffs of the type. If a value is a fraction, this fraction of original_value is added.
  float GetApplyBuffValue(E_BUFFTYPE buff_type, float original_value) const;

  // ---- jumps, drags, dashes and pushes (battle_character_moves.cpp) ----
  void SetJump(int jump_index, float jump_duration_time);
  void SetJump(Vector3 jump_position, float jump_duration_time);
  static Vector3 GetPointOnBezierCurve(const Vector3& start_position, const Vector3& start_up_position,
      const Vector3& target_up_position, const Vector3& target_position, float t);
  // In a drag, an enemy's shot pulls the unit to another cell.
  void SetDragMove(int drag_index, float drag_move_duration_time);
  void SetDragMove(Vector3 drag_move_position, float drag_move_duration_time);
  // StartJumpMove and StartDragMove are for the program that calculates the fight. They call SetJump or SetDragMove,
  // but also occupy the destination cell at the start, and call Land at the end.
  void StartJumpMove(int jump_move_index, float duration_time);
  void StartDragMove(int drag_move_index, float duration_time);
  void Land(int cell);  // ends a jump, drag or push on this cell
  void Dash(int dash_position_index, float dash_duration_time, int dash_after_position_index);
  bool IsCurrentDash() const { return m_vecDashPosition != Vector3(); }
  void ResetDashInfo();
  // Starts a push. The unit gets the damage and the buffs when the push ends.
  void PushEnd(int start_position_index, int push_end_position_index, float push_end_duration_time,
      int push_end_attacker_id, int damage, const List<int>& buff_list);
  void ResetPushEndInfo() { CharacterPushEndInfo.ResetData(); }
  virtual void PlayCellSkillEffect(int cell_index, int skill_id);

  // ---- shots (battle_character_actions.cpp) ----
  // These functions show a shot. lag: seconds by which this client's fight is behind the server's. The shot appears at
  // the place that it reaches after flying for this time.
  void ShotProjecttile(float speed, float lag);
  void ShotSpecialProjecttile(float speed, float lag);
  void ShotSkillProjecttile(float speed, float lag);
  void ShotChainLightingProjectTile(int start_character_id, int end_character_id, float speed, float lag);

  // ---- display; BattleFigure overrides these ----
  virtual void AnimationReset() {}
  virtual void SetShadow(bool /*on*/) {}
  virtual void AddBuffIconHUD(const std::string& /*icon_path*/) {}
  virtual void ReleaseAllApplyBuff() {}  // removes the buffs' visual effects, not the buffs

 protected:
  virtual void Face(const Vector3& point);    // turns to the point at once
  virtual void TurnTo(const Vector3& point);  // turns to the point gradually

  virtual void ShowHP(bool /*update_tick_marks*/) {}
  virtual void ShowSP() {}
  virtual void SetAttackAnimationSpeed(float /*factor*/) {}
  virtual void ShowAttackBuff(int /*damage*/) {}
  virtual void ShowBuffEffect(const Shared<const TBL::BUFFDATA>& /*buff*/) {}
  virtual void ReturnBuffEffect(int /*buff_id*/) {}
  // The next three functions show damage or healing on this unit. The visual effect depends on `attacker` or `healer`.
  // If no unit caused the damage or healing, callers pass the unit that this unit is attacking (`Target`).
  virtual void ShowDamage(int /*damage*/, Ref<BattleCharacter> /*attacker*/, bool /*critical*/, CharacterDamageType) {}
  virtual void ShowSkillDamage(
      int /*damage*/, Ref<BattleCharacter> /*attacker*/, bool /*is_cell_skill*/, CharacterDamageType) {}
  virtual void ShowHeal(int /*hp*/, Ref<BattleCharacter> /*healer*/, CharacterHealType) {}
  virtual void ShowShot(CharacterState /*attack_state*/, float /*speed*/, float /*lag*/) {}
  virtual void ShowChain(Ref<BattleCharacter> /*target*/, float /*speed*/, float /*lag*/) {}

 private:
  // Returns the number of units of the opposite gender in the unit's own team. For a unit without a gender, returns the
  // number of men.
  int CountOppositeGenderInTeam() const;

  // ---- walking, and the cells that the unit occupies or reserves ----
  void ClearMovement();
  void Walk(float elapsed);  // elapsed: seconds since the last frame
  void StopWalking();
  void Arrive();
  void OccupyCell(int cell);  // also frees the cell that the unit has occupied until now
  void ReleaseDestination();
  void ReleaseCells();  // called when the unit dies

  // ---- attacks, shots and actions ----
  void StartAttack(Ref<BattleCharacter> target, CharacterState attack_state);
  bool CanShoot() const;
  void ApplyAction(const TBL::ACTIONDATA& action, BattleCharacter& actor);

  // ---- effects of a hit ----
  void ApplyDamage(int damage, Ref<BattleCharacter> attacker, bool is_skill);
  // Called after a hit. The attacker may steal life, and this unit gains skill points, falls into a coma or dies.
  void CalculateConsequences(int damage, int previous_hp, Ref<BattleCharacter> attacker, bool is_skill);
  void RecordDamage(int damage, Ref<BattleCharacter> attacker, bool is_skill) const;
  void StealLife(E_BUFFTYPE buff_type, int damage);
  void UseBerserkerBuffAtLowHP();
  void Die(bool is_suicide);
  void FallIntoComa();

  // ---- buffs ----
  void MergeBuff(ApplyBuffInfo& existing, const TBL::BUFFDATA& added);
  void ChangeShield(int change);
  void RepeatEffect(E_BUFFTYPE type, float value);

  // ---- jumps, drags, dashes and pushes ----
  void MoveTo(const Vector3& end, float duration, float height);  // height 0: a straight line
  Routine MoveOverTime(Vector3 end, float duration, float height);
  void ProcessCharacterDashAction(float elapsed);
  void AdvancePush(float elapsed);
  void FinishPush();

  Ref<RunningRoutine> jump_or_drag_;
};
