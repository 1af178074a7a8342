#pragma once
#include "tables/skill_tables.h"

// A buff that a unit bears. Those that it gets later may merge into it, as its ReiterationType says.
struct ApplyBuffInfo {
  int m_iBuffID = 0;
  E_BUFFTYPE m_eBuffType{};
  float m_fDurationTime = 0;  // seconds; 0 stays until it is removed, and never acts
  float m_fCurrentTime = 0;
  BuffActionType m_eBuffActionType{};
  float m_fDotActionTime = 0, m_fDotPlayTime = 0;  // between its acts; since the last one
  float m_fApplyValue = 0;                         // with all that merged into it
  int m_iValueType = 0;                            // 1: an amount, else a fraction
  E_REITERATIONTYPE m_eReiterationType{};
  int m_iReiterationCount = 0, m_iMaxReiterationCount = 0;
  List<int> m_ApplyActionList, m_ExpiredActionList;  // ACTIONDATA
  List<int> m_TargetBuffList;                        // BUFFDATA
  int m_iPrevActionCount = 0;                        // deaths that it has answered
  bool m_bExpired = false;                           // no longer counts, and leaves when all others have aged

  ApplyBuffInfo() = default;
  explicit ApplyBuffInfo(const TBL::BUFFDATA& row);
};
