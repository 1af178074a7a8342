#pragma once
#include "tables/skill_tables.h"

// A buff that a unit has.
struct ApplyBuffInfo {
  int m_iBuffID = 0;
  E_BUFFTYPE m_eBuffType{};
  float m_fDurationTime = 0;  // seconds; 0: the buff stays until it is removed
  float m_fCurrentTime = 0;   // how many seconds of the duration have passed
  BuffActionType m_eBuffActionType{};
  // Seconds between repetitions of the effect. A buff whose m_fDurationTime is 0 does not repeat its effect.
  float m_fDotActionTime = 0;
  float m_fDotPlayTime = 0;                // seconds since the last repetition
  float m_fApplyValue = 0;                 // strength of the effect; buffs that are merged into this one may raise it
  int m_iValueType = 0;                    // 1: m_fApplyValue is an amount; 2: it is a fraction, for example of a stat
  E_REITERATIONTYPE m_eReiterationType{};  // whether and how another buff of the same type is merged into this one
  int m_iReiterationCount = 0;             // for CountReiteration: how many merged buffs have raised m_fApplyValue
  int m_iMaxReiterationCount = 0;          // for CountReiteration: how many merged buffs may raise m_fApplyValue
  // ACTIONDATA ids. Only for buffs that count attacks or deaths: these actions run each time the count reaches the
  // value of the buff.
  List<int> m_ApplyActionList;
  List<int> m_ExpiredActionList;  // ACTIONDATA ids; these actions run when the buff expires or is removed
  // BUFFDATA ids. A BerserkerByHP buff gives these buffs to its own unit, and a DoSkillTargetApplyBuff buff gives them
  // to the targets of the unit's skill.
  List<int> m_TargetBuffList;
  // For DeathCountAction and KillCountAction buffs, which count the deaths in one team: the team's total number of
  // deaths when the buff's actions last ran. Only later deaths count towards the next run.
  int m_iPrevActionCount = 0;
  bool m_bExpired = false;  // the duration is over: the buff has no effect any more, and is about to be removed

  ApplyBuffInfo() = default;
  explicit ApplyBuffInfo(const TBL::BUFFDATA& row);
};
