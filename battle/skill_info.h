#pragma once
#include "engine/engine.h"
#include "tables/character_tables.h"
#include "tables/skill_tables.h"

class BattleCharacter;

// An action of a running skill, and the time at which it is to be executed.
struct SkillActionInfo {
  float m_fActionTime = 0;       // seconds after the skill's start
  bool m_bIsDotAction = false;   // false for the skill's main action, true for its later repetitions
  bool m_bExcuteAction = false;  // the action has been executed

  void ResetData() { *this = {}; }
};

// A dash, in which a skill moves its user to the target. The skill's other actions wait until the dash has ended.
struct DashActionInfo {
  Ref<BattleCharacter> m_DashCharacter;
  int m_iTargetCharacterID = -1;
  int m_iDashPositionIndex = -1;       // the target's cell
  int m_iDashAfterPositionIndex = -1;  // the free cell to which the unit moves after the dash
  float m_fDashDurationTime = 0;
  int m_iDashSkillID = 0;
  bool m_bIsDash = false;

  void ResetData();
};

// A unit's skill. After Play, its actions run at the times from the tables, until the skill ends or Stop is called.
class SkillInfo {
 public:
  int m_iSkillID = 0;
  Ref<BattleCharacter> SkillAttacker, m_SkillTarget;
  int SkillTargetCell = -1;           // replaces m_SkillTarget for skills that aim at a cell
  Ref<BattleCharacter> m_PrevTarget;  // the user's target before the skill, which it attacks again afterwards
  E_TARGETRANGETYPE m_eSkillTargetRangeType = E_TARGETRANGETYPE::TargetOne;
  SKillApplyType m_eSkillApplyTeamType = SKillApplyType::None;
  E_SKILLTYPE m_eSkillEffectType = E_SKILLTYPE::SkillAttackDamage;
  float m_fSkillEffectValue = 0;
  E_PROJECTTILETYPE m_eSkillProjectTileType = E_PROJECTTILETYPE::None;
  float m_fCurrentPlayTime = 0;  // since the skill began; in seconds, like all times in this class
  // 0: the skill stops if its target dies between m_fSkillCancelCheckTime and the main action.
  int m_iTargetStateCheckType = 0;
  // The times from the tables.
  float m_fTableSkillTotalTime = 0, m_fTableSkillEffectActiveTime = 0, m_fTableSkillEffectLifeTime = 0,
        m_fTableSkillDotTime = 0, m_fTableSkillCancelCheckTime = 0;
  // The same times while the skill is running, and otherwise 0.
  float m_fSkillTotalTime = 0, m_fSkillEffectActiveTime = 0, m_fSkillEffectLifeTime = 0, m_fSkillCancelCheckTime = 0;
  List<int> m_MyBuffList, m_TargetBuffList;                   // BUFFDATA ids
  List<int> m_SkillStartActionList, m_SkillActiveActionList;  // ACTIONDATA ids
  List<int> m_SkillApplyCellIndexList;                        // the cells that the running skill covers
  List<SkillActionInfo> m_SkillDoActionList;
  DashActionInfo m_DashActionInfo;
  bool m_bIsSkillPlay = false, m_bIsCellTargetSkill = false;
  bool m_bIsStopping = false;  // true while Stop runs: Stop starts the unit's next attack, which may call Stop again
  int m_DotActionCount = 0;    // how often the skill acts; 0: once

  void Reset();
  void InitializeSkillInfo(Ref<BattleCharacter> ApplyCharacter, const Shared<const TBL::SKILLDATA>& SkillDataTB,
      const Shared<const TBL::CHARACTERCOMMONDATA>& CharacterCommonDataTB);
  void Play(Ref<BattleCharacter> Target, Ref<BattleCharacter> PrevTarget);
  void Play(int TargetCellIndex, Ref<BattleCharacter> PrevTarget);
  void ProcessBattleSkill(float fDeltaTime);
  void Stop();

  bool IsPlay() const { return m_bIsSkillPlay; }
  bool IsCellTargetSkill() const { return m_bIsCellTargetSkill; }
  bool IsEnableSkillCancel() const {
    return m_fSkillCancelCheckTime > 0 && m_fSkillCancelCheckTime <= m_fCurrentPlayTime;
  }
  E_TARGETRANGETYPE GetTargetRangeType() const { return m_eSkillTargetRangeType; }
  const List<int>& GetSkillApplyCellIndexList() const { return m_SkillApplyCellIndexList; }

  void AddSkillActionInfo(float fActionTime, bool bIsDotAction);
  void UpdateSkillApplyCellIndexList();
  List<Ref<BattleCharacter>> GetSkillRangeApplyBattleCharacterList(Ref<BattleCharacter> ActiveCharacter,
      Ref<BattleCharacter> TargetCharacter, E_TARGETRANGETYPE eTargetRangeType, SKillApplyType eApplyType,
      bool bIsCellTargetSkill) const;
  List<Ref<BattleCharacter>> GetBuffEffectRangeApplyBattleCharacterList(Ref<BattleCharacter> ActiveCharacter,
      E_BUFFEFFECTRANGETYPE eBuffEffectRangeType, BuffEffectApplyType eApplyType) const;
  void DoSkillAction(
      Ref<BattleCharacter> AttackerCharacter, Ref<BattleCharacter> targetCharacter, int cellIndex, bool bIsDotAction);
  void DoSkillAction(
      Ref<BattleCharacter> AttackerCharacter, const List<Ref<BattleCharacter>>& TargetList, bool bIsDotAction);
  void DoSkillTargetApplyBuffProcess(Ref<BattleCharacter> AttackerCharacter, Ref<BattleCharacter> ApplyCharacter);

  void PlayDashAction(Ref<BattleCharacter> DashCharacter, int iTargetID, int iDashPositionIndex,
      float fDashDurationTime, int iDashSkillID);
  void ProcessDashFinish();
  void PlayPushEndTarget(Ref<BattleCharacter> Attacker, Ref<BattleCharacter> Target, int Damage);

 private:
  void Play();
  // bonus: damage that the caster's buffs add. is_repetition: see SkillActionInfo::m_bIsDotAction.
  void ApplyEffect(BattleCharacter& caster, BattleCharacter& unit, int bonus, bool is_repetition);
  void GiveSkillPointsToNeighbours(BattleCharacter& caster) const;
  void Shoot(BattleCharacter& caster, BattleCharacter& unit, int bonus, bool is_repetition);
  int MultipliedAttackDamage(const BattleCharacter& caster) const;
  void EndDash(BattleCharacter& dasher);
};

// Gives `to` those of the buffs (BUFFDATA ids) that fit: some are only for allies of `from`, some only for its enemies.
void GiveBuffs(const List<int>& buffs, const BattleCharacter& from, BattleCharacter& to);
// Applies the attacker's DoSkillBurnSP buff, if it has one: the victim then has as many skill points as the attacker,
// less the value of the buff.
void BurnSkillPoints(const BattleCharacter& attacker, BattleCharacter& victim);
