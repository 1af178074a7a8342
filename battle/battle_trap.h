#pragma once
#include "battle/managed_prefab.h"
#include "protocol/enums.h"
#include "tables/character_tables.h"
#include "tables/skill_tables.h"

class BattleCharacter;

// A trap on a cell of the board. Its states follow each other in this order: Wait (not armed yet), Enable (armed, but
// not triggered yet), Active, and Expired.
class BattleTrap {
 public:
  int m_iTrapID = 0;
  int m_iTableID = 0;              // id of the trap's card
  int m_iGrade = 0, m_iLevel = 0;  // of the trap's card
  BattleTeamType m_eTeamType{};
  int m_iPositionIndex = -1;
  BattleTrapStateType m_eBattleTrapState{};  // always Wait on a client that only shows the fight
  E_TRAPACTIVETYPE m_eTrapActiveType{};
  E_TRAPACTIVEDURATIONTYPE m_eTrapActiveDurationType{};
  // All times are in seconds.
  float m_fTrapEnableTime = 0;               // the trap is armed this long after the fight began
  float m_fTrapActiveStartTime = 0;          // a trap with a timer is triggered this long after it was armed
  float m_fTrapActiveDurationTime = 0;       // how long the trap stays active; ignored if its duration type is Once
  float m_fTrapActiveApplyIntervalTime = 0;  // time between two actions of an active trap; 0: it acts only once
  float m_fTrapCurrentTime = 0;              // time since the trap's current state began
  float m_fTrapCurrentActiveTime = 0;        // time since the active trap's last action
  List<int> m_TrapActionList;                // ACTIONDATA ids
  Ref<ManagedPrefab> m_trap;                 // shows the trap; empty if the fight is not displayed
  // The side of the trap's owner, from which the range type TargetUpperLeftSquare is seen. A client that only shows the
  // fight doesn't use this value, and always sets the side of its own player.
  BattleLocationType m_eTrapLocationType{};

  BattleTrap() = default;
  BattleTrap(int trap_id, int card_id, int grade, int level, int position_index, BattleTeamType trap_team_type,
      BattleLocationType trap_location_type);
  void RefreshBattleTrapData();
  void ProcessBattleTrapAction(float delta_time);
  bool CheckTrapActive() const;
  bool CheckTrapExpire() const;
  void DoTrapAction();
  List<Ref<BattleCharacter>> GetTrapActionApplyBattleCharacterList(int trap_position_index,
      BattleTeamType trap_team_type, E_TARGETRANGETYPE target_range_type, SKillApplyType apply_type,
      BattleLocationType trap_location_type) const;
  void Reset();

 private:
  void ChangeState(BattleTrapStateType state);
};
