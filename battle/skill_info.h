#pragma once
#include "engine/engine.h"
#include "tables/character_tables.h"
#include "tables/skill_tables.h"

class BattleCharacter;

// One effect of the running skill: its first effect, or a repetition of it.
struct SkillActionInfo {
  float m_fActionTime = 0;       // seconds after the skill's start
  bool m_bIsDotAction = false;   // false for the first effect, true for its repetitions
  bool m_bExcuteAction = false;  // whether this effect has already happened

  void ResetData() { *this = {}; }
};

// A dash, in which a skill moves its user to the target. The skill does nothing else until the dash has ended.
struct DashActionInfo {
  Ref<BattleCharacter> m_DashCharacter;
  int m_iTargetCharacterID = -1;
  int m_iDashPositionIndex = -1;       // the target's cell
  int m_iDashAfterPositionIndex = -1;  // the free cell on which the skill's user stands after the dash
  float m_fDashDurationTime = 0;
  int m_iDashSkillID = 0;
  bool m_bIsDash = false;

  void ResetData();
};

// A unit's skill. After Play, the skill takes effect at the times from the tables, until it ends or Stop is called. All
// times are in seconds.
class SkillInfo {
 public:
  int m_iSkillID = 0;
  Ref<BattleCharacter> SkillAttacker, m_SkillTarget;
  int SkillTargetCell = -1;           // the target of a skill that aims at a cell; otherwise -1
  Ref<BattleCharacter> m_PrevTarget;  // the enemy that the unit attacks before and after the skill
  E_TARGETRANGETYPE m_eSkillTargetRangeType = E_TARGETRANGETYPE::TargetOne;
  SKillApplyType m_eSkillApplyTeamType = SKillApplyType::None;
  E_SKILLTYPE m_eSkillEffectType = E_SKILLTYPE::SkillAttackDamage;
  float m_fSkillEffectValue = 0;
  E_PROJECTTILETYPE m_eSkillProjectTileType = E_PROJECTTILETYPE::None;
  float m_fCurrentPlayTime = 0;  // time since the skill began
  // If this is 0, the target's death can stop the skill, see m_fTableSkillCancelCheckTime. With any other value, the
  // skill always continues after the target's death.
  int m_iTargetStateCheckType = 0;
  // ---- times from the tables ----
  float m_fTableSkillTotalTime = 0;         // duration of the skill
  float m_fTableSkillEffectActiveTime = 0;  // time of the first effect; 0: no effect
  float m_fTableSkillEffectLifeTime = 0;    // how long the effect is repeated
  float m_fTableSkillDotTime = 0;           // time between two repetitions
  // From this time until the first effect, the skill stops if the target is dead. 0: it never stops for this reason.
  float m_fTableSkillCancelCheckTime = 0;
  // Copies of these times for the running skill. They are 0 while the skill is not running.
  float m_fSkillTotalTime = 0, m_fSkillEffectActiveTime = 0, m_fSkillEffectLifeTime = 0, m_fSkillCancelCheckTime = 0;
  List<int> m_MyBuffList;             // buffs for the skill's user (BUFFDATA ids)
  List<int> m_TargetBuffList;         // buffs for the targets
  List<int> m_SkillStartActionList;   // run when the skill begins (ACTIONDATA ids)
  List<int> m_SkillActiveActionList;  // run after the first effect (ACTIONDATA ids)
  // The cells that the running skill covers. Empty unless the skill aims at a cell or along a line.
  List<int> m_SkillApplyCellIndexList;
  List<SkillActionInfo> m_SkillDoActionList;
  DashActionInfo m_DashActionInfo;
  bool m_bIsSkillPlay = false, m_bIsCellTargetSkill = false;
  bool m_bIsStopping = false;  // whether Stop is running; meanwhile, further calls of Stop do nothing
  int m_DotActionCount = 0;    // how often the skill takes effect, including the first time; 0 means once

  void Reset();
  void InitializeSkillInfo(Ref<BattleCharacter> apply_character, const Shared<const TBL::SKILLDATA>& skill_data,
      const Shared<const TBL::CHARACTERCOMMONDATA>& character_data);
  void Play(Ref<BattleCharacter> target, Ref<BattleCharacter> previous_target);
  void Play(int target_cell_index, Ref<BattleCharacter> previous_target);
  void ProcessBattleSkill(float delta_time);
  void Stop();

  bool IsPlay() const { return m_bIsSkillPlay; }
  bool IsCellTargetSkill() const { return m_bIsCellTargetSkill; }
  bool IsEnableSkillCancel() const {
    return m_fSkillCancelCheckTime > 0 && m_fSkillCancelCheckTime <= m_fCurrentPlayTime;
  }
  E_TARGETRANGETYPE GetTargetRangeType() const { return m_eSkillTargetRangeType; }
  const List<int>& GetSkillApplyCellIndexList() const { return m_SkillApplyCellIndexList; }

  void AddSkillActionInfo(float action_time, bool is_dot_action);
  void UpdateSkillApplyCellIndexList();
  List<Ref<BattleCharacter>> GetSkillRangeApplyBattleCharacterList(Ref<BattleCharacter> active_character,
      Ref<BattleCharacter> target_character, E_TARGETRANGETYPE target_range_type, SKillApplyType apply_type,
      bool is_cell_target_skill) const;
  List<Ref<BattleCharacter>> GetBuffEffectRangeApplyBattleCharacterList(Ref<BattleCharacter> active_character,
      E_BUFFEFFECTRANGETYPE buff_effect_range_type, BuffEffectApplyType apply_type) const;
  void DoSkillAction(Ref<BattleCharacter> attacker_character, Ref<BattleCharacter> target_character, int cell_index,
      bool is_dot_action);
  void DoSkillAction(
      Ref<BattleCharacter> attacker_character, const List<Ref<BattleCharacter>>& target_list, bool is_dot_action);
  void DoSkillTargetApplyBuffProcess(Ref<BattleCharacter> attacker_character, Ref<BattleCharacter> apply_character);

  void PlayDashAction(Ref<BattleCharacter> dash_character, int target_id, int dash_position_index,
      float dash_duration_time, int dash_skill_id);
  void ProcessDashFinish();
  void PlayPushEndTarget(Ref<BattleCharacter> attacker, Ref<BattleCharacter> target, int damage);

 private:
  void Play();
  // bonus_damage: what the caster's buffs add. is_repetition: false for the skill's first effect, true for its
  // repetitions.
  void ApplyEffect(BattleCharacter& caster, BattleCharacter& unit, int bonus_damage, bool is_repetition);
  void GiveSkillPointsToNeighbours(BattleCharacter& caster) const;
  void Shoot(BattleCharacter& caster, BattleCharacter& unit, int bonus_damage, bool is_repetition);
  int MultipliedAttackDamage(const BattleCharacter& caster) const;
  void EndDash(BattleCharacter& dasher);
};

// Gives `buffs` (BUFFDATA ids), which come from the unit `from`, to the unit `to`. Leaves out buffs for allies if `to`
// is an enemy of `from`, and buffs for enemies if `to` is an ally.
void GiveBuffs(const List<int>& buffs, const BattleCharacter& from, BattleCharacter& to);
// If the attacker has a DoSkillBurnSP buff, sets the victim's skill points to the attacker's skill points minus the
// amount of the buff, whatever skill points the victim had.
void BurnSkillPoints(const BattleCharacter& attacker, BattleCharacter& victim);
