#pragma once
#include "battle/managed_prefab.h"
#include "protocol/enums.h"
#include "tables/character_tables.h"
#include "tables/skill_tables.h"

class BattleCharacter;

// A trap on a cell. Its states are Wait until it is armed, Enable until it is triggered, Active while it acts, and
// Expired. If the server decides the fight, the server's messages change the state.
class BattleTrap {
 public:
  int m_iTrapID = 0;
  int m_iTableID = 0, m_iGrade = 0, m_iLevel = 0;  // of the trap's card; m_iTableID is the card id
  BattleTeamType m_eTeamType{};
  int m_iPositionIndex = -1;
  BattleTrapStateType m_eBattleTrapState{};
  E_TRAPACTIVETYPE m_eTrapActiveType{};
  E_TRAPACTIVEDURATIONTYPE m_eTrapActiveDurationType{};
  // All times are in seconds.
  float m_fTrapEnableTime = 0;               // from placing the trap until it is armed
  float m_fTrapActiveStartTime = 0;          // from being armed until it acts, if it is triggered by time
  float m_fTrapActiveDurationTime = 0;       // how long the trap is active, unless it acts only once
  float m_fTrapActiveApplyIntervalTime = 0;  // between two actions of an active trap; 0: it acts only once
  // Since the trap was placed, until it is armed. Afterwards since it was armed, and less m_fTrapActiveStartTime while
  // the trap is active.
  float m_fTrapCurrentTime = 0;
  float m_fTrapCurrentActiveTime = 0;  // since the last action
  List<int> m_TrapActionList;          // ACTIONDATA ids
  Ref<ManagedPrefab> m_trap;           // shows the trap; empty if the fight is not displayed
  // The side from which the board is seen. The area of the range type TargetUpperLeftSquare depends on it.
  BattleLocationType m_eTrapLocationType{};

  BattleTrap() = default;
  BattleTrap(int iTrapID, int iCardID, int iGrade, int iLevel, int iPositionIndex, BattleTeamType eTrapTeamType,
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
