#pragma once
// Turns a fight that this program decides into the messages that a server would send about it.
#include "battle/fight.h"
#include "protocol/battle_character_generated.h"
#include "protocol/packet.h"

// Builds a message and passes it to Fight::OnReport. A function that changes a unit calls this before those of its
// effects that may cause other messages, since these must come later.
template <class Message, class... Fields>
void Report(const Fields&... fields) {
  const Fight& battle = Fight::Instance();
  if (battle.OnReport) battle.OnReport(NetworkVeltrane::Build<Message>(battle.fBattlePlayTime, fields...));
}
