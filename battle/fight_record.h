#pragma once
// A fight that is decided here can be written down, as the events that a server streams of it.
#include "battle/fight.h"
#include "protocol/battle_character_generated.h"
#include "protocol/packet.h"

// Each operation of a unit that a server can command says so here once it is sure to happen, and before its
// consequences.
template <class Message, class... Fields>
void Tell(const Fields&... fields) {
  const Fight& battle = Fight::Instance();
  if (battle.OnTold) battle.OnTold(NetworkVeltrane::Build<Message>(battle.fBattlePlayTime, fields...));
}
