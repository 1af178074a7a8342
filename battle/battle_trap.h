#pragma once
#include "battle/managed_prefab.h"
#include "protocol/enums.h"
#include "tables/character_tables.h"
#include "tables/skill_tables.h"

class BattleCharacter;

// A trap on a cell. If this program decides the fight, the trap is armed after a while, waits for its trigger, acts and
// expires.
class BattleTrap {
 public:
  int m_iTrapID = 0, m_iTableID = 0, m_iGrade = 0, m_iLevel = 0;  // m_iTableID: the trap's card id
  BattleTeamType m_eTeamType{};
  int m_iPositionIndex = -1;
  BattleTrapStateType m_eBattleTrapState{};
  E_TRAPACTIVETYPE m_eTrapActiveType{};
  E_TRAPACTIVEDURATIONTYPE m_eTrapActiveDurationType{};
  float m_fTrapEnableTime = 0;       // seconds until the trap is armed, like all times here
  float m_fTrapActiveStartTime = 0;  // from then until it acts, if it is triggered by time
  float m_fTrapActiveDurationTime = 0, m_fTrapActiveApplyIntervalTime = 0;
  // Since the current state began. If a unit triggered the trap, also while it is active: since it was armed.
  float m_fTrapCurrentTime = 0;
  float m_fTrapCurrentActiveTime = 0;        // since its last action
  List<int> m_TrapActionList;                // ACTIONDATA ids
  Ref<ManagedPrefab> m_trap;                 // shows the trap; empty without a screen
  BattleLocationType m_eTrapLocationType{};  // the side of the board from which its area is laid out

  BattleTrap() = default;
  BattleTrap(int iTrapID, int iTableID, int iGrade, int iLevel, int iPositionIndex, BattleTeamType eTrapTeamType,
      BattleLocationType eTrapLocationType);
  void RefreshBattleTrapData();
  void ProcessBattleTrapAction(float fDeltaTime);
  bool CheckTrapActive() const;
  bool CheckTrapExpire() const;
  void DoTrapAction();
  List<Ref<BattleCharacter>> GetTrapActionApplyBattleCharacterList(int iTrapPositionIndex, BattleTeamType eTrapTeamType,
      E_TARGETRANGETYPE eTargetRangeType, SKillApplyType eApplyType, BattleLocationType TrapLocationType) const;
  void Reset();

 private:
  void ChangeState(BattleTrapStateType state);
};
