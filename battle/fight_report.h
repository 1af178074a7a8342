#pragma once
#include "battle/fight.h"
#include "protocol/battle_character_generated.h"
#include "protocol/packet.h"

// Builds the message that a server sends to clients about a change in a fight, and passes it to Fight::OnReport. Report
// a change before its consequences: for example, first the damage, and then the death that it causes.
template <class Message, class... Fields>
void Report(const Fields&... fields) {
  const Fight& battle = Fight::Instance();
  if (battle.OnReport) battle.OnReport(NetworkVeltrane::Build<Message>(battle.fBattlePlayTime, fields...));
}
