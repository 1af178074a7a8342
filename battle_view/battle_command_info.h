#pragma once
#include <memory>

// The kinds of events that the server streams about a fight.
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

// An event of a fight that the server decides. It is queued until the next fixed step.
struct BattleCommandInfo {
  BattleCommand m_eBattleCommand = BattleCommand::NONE;
  float m_fPlayTime = 0;                                  // second of the fight in which it happened
  std::shared_ptr<const void> m_BattleCommandPacketInfo;  // the message; its type depends on m_eBattleCommand

  // Applies the event to its unit (fight_packets.cpp). False if there is no such unit; the caller then leaves the later
  // events for the next step.
  bool Replay() const;
};
