#pragma once
// Turns a fight that this program decides into the messages that a server would send about it.
#include "battle/fight.h"
#include "protocol/battle_character_generated.h"
#include "protocol/packet.h"

// Builds a message and passes it to Fight::OnReport. Report a change before its consequences: for example, first the
// damage, and then the death that it causes.
template <class Message, class... Fields>
void Report(const Fields&... fields) {
  const Fight& battle = Fight::Instance();
  if (battle.OnReport) battle.OnReport(NetworkVeltrane::Build<Message>(battle.fBattlePlayTime, fields...));
}
