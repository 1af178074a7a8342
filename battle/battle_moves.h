#pragma once
// States in which a unit can't act by itself for a while: a jump, a drag, a push, or a coma.
#include "engine/engine.h"

class BattleCharacter;

// A jump of a unit to another cell. The cell is occupied from the start of the jump, so that no other unit goes there.
// Used only if this program decides the fight.
class BattleJumpMove {
 public:
  int m_iJumpMovePositionIndex = -1;  // -1: no jump
  float m_fJumpMoveDurationTime = 0, m_fCurrentTime = 0;
  Ref<BattleCharacter> m_pkJumpMoveCharacter;

  void InitialzeInfo(Ref<BattleCharacter> unit);
  bool IsJumpMove() const { return m_iJumpMovePositionIndex != -1; }
  void ResetData();  // keeps the unit, and frees the cell if the unit has not reached it
  void JumpMove(int iMovePositionIndex, float fDurationTime);
  void ProcessJumpMove(float fDeltaTime);
};

// The movement of a unit that a shot drags to another cell. It works like a jump, but the unit may get buffs and run
// actions when it arrives.
class BattleDragMove {
 public:
  int m_iDragMovePositionIndex = -1;  // -1: no drag
  float m_fDragMoveDurationTime = 0, m_fCurrentTime = 0;
  Ref<BattleCharacter> m_DragMoveCharacter;
  List<int> m_ApplyBuffList = {}, m_ApplyActionList = {};  // BUFFDATA ids; ACTIONDATA ids

  void InitialzeInfo(Ref<BattleCharacter> unit);
  bool IsDragMove() const { return m_iDragMovePositionIndex != -1; }
  void ResetData();  // keeps the unit, and frees the cell if the unit has not reached it
  void DragMove(int iMovePositionIndex, float fDurationTime, const List<int>& BuffList, const List<int>& ActionList);
  void ProcessDragMove(float fDeltaTime);
};

// A push, by which an enemy's skill moves a unit to another cell. The unit gets the damage and the buffs at its end.
struct PushEndInfo {
  Vector3 m_vecPushStartPosition, m_vecPushEndPosition;
  bool IsCurrentPushEnd = false;  // the unit is being pushed
  float m_fPushEndDurationTime = 0, m_fCurPushEndTime = 0;
  int m_iPushEndPositionIndex = -1;
  int m_iPushEndAfterDamage = 0, m_iPushEndAttackerID = -1;
  List<int> m_vecApplyBuffList;  // BUFFDATA ids

  void ResetData() { *this = {}; }
  void SetApplyBuffList(const List<int>& BuffList);  // an empty list changes nothing
};

// A unit in a coma, and when it gets up again.
class CharacterRevivalInfo {
 public:
  int m_iCharacterID = -1;
  float m_fRevivalTime = 0, m_fCurrentTime = 0;
  int m_iRevivalHP = 0, m_iRevivalBuffID = 0;  // m_iRevivalBuffID: the buff that causes the revival
  bool m_bEnableRevivalProcess = false;

  void ResetData() { *this = {}; }
  bool IsEnableRevivalProcess() const { return m_bEnableRevivalProcess; }
  void SetEnableRevivalProcess(bool bEnable, int iCharacterID, float fRevivalTime, int iRevivalHP, int iRevivalBuffID);
  void ProcessCharacterRevival(float fDeltaTime);
};
