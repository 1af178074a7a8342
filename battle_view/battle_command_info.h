#pragma once
#include <memory>

// What a server can say of its fight.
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

// An event of the server's fight that waits for the next fixed step.
struct BattleCommandInfo {
  BattleCommand m_eBattleCommand = BattleCommand::NONE;
  float m_fPlayTime = 0;                                  // second of the fight in which it happened
  std::shared_ptr<const void> m_BattleCommandPacketInfo;  // its message, of the kind's type

  bool Replay() const;  // false when its unit is not there: those behind it wait (battle_view/fight_packets.cpp)
};
