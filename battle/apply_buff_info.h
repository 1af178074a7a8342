#pragma once
#include "tables/skill_tables.h"

// A buff that a unit has. If the unit gets another buff of the same type, that one may be merged into this one:
// m_eReiterationType says how.
struct ApplyBuffInfo {
  int m_iBuffID = 0;
  E_BUFFTYPE m_eBuffType{};
  float m_fDurationTime = 0;  // seconds; 0: the buff stays until it is removed, and never repeats its effect
  float m_fCurrentTime = 0;
  BuffActionType m_eBuffActionType{};
  float m_fDotActionTime = 0;  // seconds from one repetition of the effect to the next
  float m_fDotPlayTime = 0;    // seconds since the last repetition
  float m_fApplyValue = 0;     // the value from the table, which merged buffs may have raised
  int m_iValueType = 0;        // 1: m_fApplyValue is an amount; otherwise a fraction of the stat
  E_REITERATIONTYPE m_eReiterationType{};
  // The number of merged buffs that have raised m_fApplyValue, and its limit.
  int m_iReiterationCount = 0, m_iMaxReiterationCount = 0;
  List<int> m_ApplyActionList, m_ExpiredActionList;  // ACTIONDATA ids
  List<int> m_TargetBuffList;                        // BUFFDATA ids of the buffs that this buff gives
  int m_iPrevActionCount = 0;  // number of deaths when a buff that counts deaths last ran its actions
  bool m_bExpired = false;     // the duration is over; ProcessApplyBuff removes the buff at its end

  ApplyBuffInfo() = default;
  explicit ApplyBuffInfo(const TBL::BUFFDATA& row);
};
