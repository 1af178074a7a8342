#pragma once
#include "tables/skill_tables.h"

// A buff that a unit has.
struct ApplyBuffInfo {
  int m_iBuffID = 0;
  E_BUFFTYPE m_eBuffType{};
  float m_fDurationTime = 0;  // seconds; 0: the buff stays until it is removed
  float m_fCurrentTime = 0;   // how many seconds of the duration have passed
  BuffActionType m_eBuffActionType{};
  // Seconds between repetitions of the effect, or 0 if it isn't repeated. Ignored if m_fDurationTime is 0.
  float m_fDotActionTime = 0;
  float m_fDotPlayTime = 0;  // seconds since the last repetition
  // The strength of the effect, or the number of attacks or deaths after which m_ApplyActionList runs. Buffs that are
  // merged into this one may raise the value.
  float m_fApplyValue = 0;
  int m_iValueType = 0;                    // 1: m_fApplyValue is an amount; 2: a fraction of a stat or of damage
  E_REITERATIONTYPE m_eReiterationType{};  // whether and how another buff of the same type is merged into this one
  int m_iReiterationCount = 0;             // for CountReiteration: how many merged buffs have raised m_fApplyValue
  int m_iMaxReiterationCount = 0;          // for CountReiteration: how many merged buffs may raise m_fApplyValue
  // ACTIONDATA ids. Only for buffs that count attacks or deaths: these actions run each time the count reaches
  // m_fApplyValue.
  List<int> m_ApplyActionList;
  List<int> m_ExpiredActionList;  // ACTIONDATA ids; these actions run when the buff expires or is removed
  // BUFFDATA ids. A BerserkerByHP buff gives these buffs to its own unit, and a DoSkillTargetApplyBuff buff gives them
  // to the targets of the unit's skill.
  List<int> m_TargetBuffList;
  // Only for buffs that count deaths (DeathCountAction and KillCountAction): the number of deaths when the buff's
  // actions last ran.
  int m_iPrevActionCount = 0;
  bool m_bExpired = false;  // the duration is over: the buff has no effect any more, and is about to be removed

  ApplyBuffInfo() = default;
  explicit ApplyBuffInfo(const TBL::BUFFDATA& row);
};
