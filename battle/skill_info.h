#pragma once
#include "engine/engine.h"
#include "tables/character_tables.h"
#include "tables/skill_tables.h"

class BattleCharacter;

// Something that a running skill does at its time.
struct SkillActionInfo {
  float m_fActionTime = 0;      // seconds after the start
  bool m_bIsDotAction = false;  // repeats the main action, which comes first
  bool m_bExcuteAction = false;

  void ResetData() { *this = {}; }
};

// A skill that throws its user at somebody. The skill's time stands still meanwhile.
struct DashActionInfo {
  Ref<BattleCharacter> m_DashCharacter;
  int m_iTargetCharacterID = -1;
  int m_iDashPositionIndex = -1, m_iDashAfterPositionIndex = -1;  // the target's cell, and where the dash ends
  float m_fDashDurationTime = 0;
  int m_iDashSkillID = 0;
  bool m_bIsDash = false;

  void ResetData();
};

// A unit's skill: when it is played, it acts at its own times until it ends or something stops it.
class SkillInfo {
 public:
  int m_iSkillID = 0;
  Ref<BattleCharacter> SkillAttacker, m_SkillTarget;
  int SkillTargetCell = -1;           // instead of a target, when it aims at a cell
  Ref<BattleCharacter> m_PrevTarget;  // whom its user fought before, and will again
  E_TARGETRANGETYPE m_eSkillTargetRangeType = E_TARGETRANGETYPE::TargetOne;
  SKillApplyType m_eSkillApplyTeamType = SKillApplyType::None;
  E_SKILLTYPE m_eSkillEffectType = E_SKILLTYPE::SkillAttackDamage;
  float m_fSkillEffectValue = 0;
  E_PROJECTTILETYPE m_eSkillProjectTileType = E_PROJECTTILETYPE::None;
  float m_fCurrentPlayTime = 0;     // seconds, as all times
  int m_iTargetStateCheckType = 0;  // 0: the target's death stops it between its cancel time and its main action
  float m_fTableSkillTotalTime = 0, m_fTableSkillEffectActiveTime = 0, m_fTableSkillEffectLifeTime = 0,
        m_fTableSkillDotTime = 0, m_fTableSkillCancelCheckTime = 0;
  float m_fSkillTotalTime = 0, m_fSkillEffectActiveTime = 0, m_fSkillEffectLifeTime = 0, m_fSkillCancelCheckTime = 0;
  List<int> m_MyBuffList, m_TargetBuffList;                   // BUFFDATA
  List<int> m_SkillStartActionList, m_SkillActiveActionList;  // ACTIONDATA
  List<int> m_SkillApplyCellIndexList;
  List<SkillActionInfo> m_SkillDoActionList;
  DashActionInfo m_DashActionInfo;
  bool m_bIsSkillPlay = false, m_bIsCellTargetSkill = false;
  bool m_bIsStopping = false;  // its user strikes already: whom that hits may want to stop it once more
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
  void Affect(BattleCharacter& caster, BattleCharacter& unit, int bonus, bool repeats);
  int AttackDamageEx(const BattleCharacter& caster) const;
  void Shoot(BattleCharacter& caster, BattleCharacter& unit, int bonus, bool repeats);
  void Land(BattleCharacter& dasher);
};

// BUFFDATA that one unit hands to another, as far as each may reach its side.
void GiveBuffs(const List<int>& buffs, const BattleCharacter& from, BattleCharacter& to);
// What a DoSkillBurnSP buff does to whom its bearer's skill hits. Their points follow from his own.
void BurnSkillPoints(const BattleCharacter& attacker, BattleCharacter& victim);
