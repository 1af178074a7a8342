#pragma once
#include "tables/skill_tables.h"

// A buff that a unit has. A later buff of the same type may merge into it: m_eReiterationType says how.
struct ApplyBuffInfo {
  int m_iBuffID = 0;
  E_BUFFTYPE m_eBuffType{};
  float m_fDurationTime = 0;  // seconds; 0: stays until it is removed, and never repeats its effect
  float m_fCurrentTime = 0;
  BuffActionType m_eBuffActionType{};
  float m_fDotActionTime = 0, m_fDotPlayTime = 0;  // seconds between repetitions of the effect; since the last one
  float m_fApplyValue = 0;                         // includes the buffs that merged into this one
  int m_iValueType = 0;                            // 1: m_fApplyValue is an amount, else a fraction of the stat
  E_REITERATIONTYPE m_eReiterationType{};
  int m_iReiterationCount = 0, m_iMaxReiterationCount = 0;
  List<int> m_ApplyActionList, m_ExpiredActionList;  // ACTIONDATA ids
  List<int> m_TargetBuffList;                        // BUFFDATA ids
  int m_iPrevActionCount = 0;                        // the death count when its actions last ran
  bool m_bExpired = false;                           // no longer counts; removed at the end of ProcessApplyBuff

  ApplyBuffInfo() = default;
  explicit ApplyBuffInfo(const TBL::BUFFDATA& row);
};
