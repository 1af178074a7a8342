#pragma once
#include <memory>

// The kinds of events that the server sends about a fight. AllCommands in fight_packets.cpp must have the same order.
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

// An event that the server has sent about a fight. It waits in a queue until BattleManager's next OnFixedStep.
struct BattleCommandInfo {
  BattleCommand m_eBattleCommand = BattleCommand::NONE;
  float m_fPlayTime = 0;                                  // when the event happened, in seconds since the fight began
  std::shared_ptr<const void> m_BattleCommandPacketInfo;  // the message; its type depends on m_eBattleCommand

  // Applies the event to the fight. Returns false if the event is about a unit that doesn't exist. BattleManager then
  // drops this event, and applies the next ones in its next OnFixedStep.
  bool Apply() const;  // defined in fight_packets.cpp
};
