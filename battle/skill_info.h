#pragma once
#include "engine/engine.h"
#include "tables/character_tables.h"
#include "tables/skill_tables.h"

class BattleCharacter;

// An action of a running skill, and when it is to be executed.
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
  int m_iDashPositionIndex = -1, m_iDashAfterPositionIndex = -1;  // the target's cell, and the cell where the dash ends
  float m_fDashDurationTime = 0;
  int m_iDashSkillID = 0;
  bool m_bIsDash = false;

  void ResetData();
};

// A unit's skill. While it plays, its actions run at their times, until it ends or is stopped.
class SkillInfo {
 public:
  int m_iSkillID = 0;
  Ref<BattleCharacter> SkillAttacker, m_SkillTarget;
  int SkillTargetCell = -1;           // used instead of m_SkillTarget by skills that aim at a cell
  Ref<BattleCharacter> m_PrevTarget;  // the user's target before the skill, which it attacks again afterwards
  E_TARGETRANGETYPE m_eSkillTargetRangeType = E_TARGETRANGETYPE::TargetOne;
  SKillApplyType m_eSkillApplyTeamType = SKillApplyType::None;
  E_SKILLTYPE m_eSkillEffectType = E_SKILLTYPE::SkillAttackDamage;
  float m_fSkillEffectValue = 0;
  E_PROJECTTILETYPE m_eSkillProjectTileType = E_PROJECTTILETYPE::None;
  float m_fCurrentPlayTime = 0;     // since the skill began; in seconds, like all times in this class
  int m_iTargetStateCheckType = 0;  // 0: the target's death stops the skill between its cancel time and its main action
  // The times of the skill's table rows, and below them those of the running skill, which are 0 if none is running.
  float m_fTableSkillTotalTime = 0, m_fTableSkillEffectActiveTime = 0, m_fTableSkillEffectLifeTime = 0,
        m_fTableSkillDotTime = 0, m_fTableSkillCancelCheckTime = 0;
  float m_fSkillTotalTime = 0, m_fSkillEffectActiveTime = 0, m_fSkillEffectLifeTime = 0, m_fSkillCancelCheckTime = 0;
  List<int> m_MyBuffList, m_TargetBuffList;                   // BUFFDATA ids
  List<int> m_SkillStartActionList, m_SkillActiveActionList;  // ACTIONDATA ids
  List<int> m_SkillApplyCellIndexList;
  List<SkillActionInfo> m_SkillDoActionList;
  DashActionInfo m_DashActionInfo;
  bool m_bIsSkillPlay = false, m_bIsCellTargetSkill = false;
  bool m_bIsStopping = false;  // set while Stop runs, since the attack that it starts may call it again
  int m_DotActionCount = 0;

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
  // bonus: damage that the caster's buffs add; is_repetition: see SkillActionInfo::m_bIsDotAction
  void ApplyEffect(BattleCharacter& caster, BattleCharacter& unit, int bonus, bool is_repetition);
  void Shoot(BattleCharacter& caster, BattleCharacter& unit, int bonus, bool is_repetition);
  int AttackDamageEx(const BattleCharacter& caster) const;  // the damage of skills that multiply the attack damage
  void EndDash(BattleCharacter& dasher);
};

// Gives `to` those buffs (BUFFDATA ids) that `from` may give to a unit on that side.
void GiveBuffs(const List<int>& buffs, const BattleCharacter& from, BattleCharacter& to);
// Applies the attacker's DoSkillBurnSP buff: the victim's skill points are set to those of the attacker, less the
// buff's value.
void BurnSkillPoints(const BattleCharacter& attacker, BattleCharacter& victim);
