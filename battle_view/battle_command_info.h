#pragma once
#include <memory>

// The kinds of events that the server sends during a fight. AllCommands in fight_packets.cpp has the same order.
enum class BattleCommand {
  WAIT,
  MOVE,
  ATTACK,
  DIE,
  TAKEDAMAGE,
  TAKEHP,
  SETSP,
  TAKEBUFF,
  SHOTPROJECTTILE,
  TAKESKILLDAMAGE,
  SKILLCANCEL,
  SKILLPLAY,
  JUMP,
  BATTLESTART,
  BATTLEEND,
  SKILLAPPLYCELLLIST,
  COMA,
  SHIELD,
  BATTLETRAPCHANGESTATE,
  DASH,
  SKILLACTIONCELL,
  CHARACTERDRAG,
  CHARACTERPUSHEND,
  NONE
};

// An event of a fight that the server calculates. The event is queued until the next fixed step.
struct BattleCommandInfo {
  BattleCommand m_eBattleCommand = BattleCommand::NONE;
  float m_fPlayTime = 0;                                  // when the event happened, in seconds since the fight began
  std::shared_ptr<const void> m_BattleCommandPacketInfo;  // the message; its type depends on m_eBattleCommand

  // Applies the event to its unit (fight_packets.cpp). Returns false if there is no such unit; the caller then leaves
  // the later events for the next step.
  bool Replay() const;
};
