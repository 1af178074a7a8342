#pragma once
// Turns a fight that this program decides into the messages that a server sends about it.
#include "battle/fight.h"
#include "protocol/battle_character_generated.h"
#include "protocol/packet.h"

// Passes a message to Fight::OnReport. Each operation that has a message calls this after all checks and before the
// operation's effects, so that the messages are in the right order.
template <class Message, class... Fields>
void Report(const Fields&... fields) {
  const Fight& battle = Fight::Instance();
  if (battle.OnReport) battle.OnReport(NetworkVeltrane::Build<Message>(battle.fBattlePlayTime, fields...));
}
