#pragma once
#include "battle/managed_prefab.h"
#include "protocol/enums.h"
#include "tables/character_tables.h"
#include "tables/skill_tables.h"

class BattleCharacter;

// A trap on a cell. Where the fight is decided here it arms itself, waits for its moment, acts and expires.
class BattleTrap {
 public:
  int m_iTrapID = 0, m_iTableID = 0, m_iGrade = 0, m_iLevel = 0;  // the second is its card
  BattleTeamType m_eTeamType{};
  int m_iPositionIndex = -1;
  BattleTrapStateType m_eBattleTrapState{};
  E_TRAPACTIVETYPE m_eTrapActiveType{};
  E_TRAPACTIVEDURATIONTYPE m_eTrapActiveDurationType{};
  float m_fTrapEnableTime = 0;       // seconds until it is armed, as all times
  float m_fTrapActiveStartTime = 0;  // from then on, for one that fires by time
  float m_fTrapActiveDurationTime = 0, m_fTrapActiveApplyIntervalTime = 0;
  float m_fTrapCurrentTime = 0;              // since the state's beginning
  float m_fTrapCurrentActiveTime = 0;        // towards its next act
  List<int> m_TrapActionList;                // ACTIONDATA
  Ref<ManagedPrefab> m_trap;                 // its view
  BattleLocationType m_eTrapLocationType{};  // from where its area is seen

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
