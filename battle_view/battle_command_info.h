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

// An event in a fight that the server calculates. It waits in a queue until BattleManager's next OnFixedStep.
struct BattleCommandInfo {
  BattleCommand m_eBattleCommand = BattleCommand::NONE;
  float m_fPlayTime = 0;                                  // when the event happened, in seconds since the fight began
  std::shared_ptr<const void> m_BattleCommandPacketInfo;  // the message; its type depends on m_eBattleCommand

  // Applies the event to its unit. Returns false if this unit doesn't exist. BattleManager then applies no more events
  // until its next OnFixedStep.
  bool Apply() const;  // defined in fight_packets.cpp
};
