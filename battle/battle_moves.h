#pragma once
// States in which a unit can't act by itself for a while: a jump, a drag, a push, or a coma.
#include "engine/engine.h"

class BattleCharacter;

// A jump of a unit to another cell. As soon as the jump starts, no other unit can enter that cell. Only the program
// that calculates the fight uses this class. Clients that only show the fight use BattleCharacter::SetJump.
class BattleJumpMove {
 public:
  int m_iJumpMovePositionIndex = -1;  // -1: no jump
  float m_fJumpMoveDurationTime = 0;
  float m_fCurrentTime = 0;  // seconds since the start of the jump
  Ref<BattleCharacter> m_pkJumpMoveCharacter;

  void InitialzeInfo(Ref<BattleCharacter> unit);
  bool IsJumpMove() const { return m_iJumpMovePositionIndex != -1; }
  void ResetData();  // resets all members except the unit; frees the destination if the unit has not reached it
  void JumpMove(int move_position_index, float duration_time);
  void ProcessJumpMove(float delta_time);
};

// A drag, by which an enemy's shot moves a unit to another cell. It works like a jump, but when the unit arrives, the
// enemies next to it attack it.
class BattleDragMove {
 public:
  int m_iDragMovePositionIndex = -1;  // -1: no drag
  float m_fDragMoveDurationTime = 0;
  float m_fCurrentTime = 0;  // seconds since the start of the drag
  Ref<BattleCharacter> m_DragMoveCharacter;
  // Ids of the buffs (BUFFDATA) and actions (ACTIONDATA) that take effect when the unit arrives. At present, both lists
  // are always empty.
  List<int> m_ApplyBuffList = {}, m_ApplyActionList = {};

  void InitialzeInfo(Ref<BattleCharacter> unit);
  bool IsDragMove() const { return m_iDragMovePositionIndex != -1; }
  void ResetData();  // resets all members except the unit; frees the destination if the unit has not reached it
  void DragMove(int move_position_index, float duration_time, const List<int>& buff_list, const List<int>& action_list);
  void ProcessDragMove(float delta_time);
};

// A push, by which an enemy's skill moves a unit to another cell. When the unit arrives, it takes damage and gets
// buffs.
struct PushEndInfo {
  Vector3 m_vecPushStartPosition, m_vecPushEndPosition;
  bool IsCurrentPushEnd = false;  // the unit is being pushed
  float m_fPushEndDurationTime = 0, m_fCurPushEndTime = 0;
  int m_iPushEndPositionIndex = -1;
  int m_iPushEndAfterDamage = 0;
  int m_iPushEndAttackerID = -1;
  List<int> m_vecApplyBuffList;  // BUFFDATA ids

  void ResetData() { *this = {}; }
  void SetApplyBuffList(const List<int>& buff_list);  // if buff_list is empty, keeps the old list
};

// The coma of a unit with a Revival buff. When such a unit has lost all its health, it does not die, but lies on the
// ground for a while, and then gets up again.
class CharacterRevivalInfo {
 public:
  int m_iCharacterID = -1;
  float m_fRevivalTime = 0;  // length of the coma, in seconds
  float m_fCurrentTime = 0;  // seconds since the start of the coma
  int m_iRevivalHP = 0;      // health after the coma
  int m_iRevivalBuffID = 0;
  bool m_bEnableRevivalProcess = false;  // the unit is in a coma

  void ResetData() { *this = {}; }
  bool IsEnableRevivalProcess() const { return m_bEnableRevivalProcess; }
  void SetEnableRevivalProcess(bool enable, int character_id, float revival_time, int revival_hp, int revival_buff_id);
  void ProcessCharacterRevival(float delta_time);
};
