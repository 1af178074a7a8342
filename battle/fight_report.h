#pragma once
#include "battle/fight.h"
#include "protocol/battle_character_generated.h"
#include "protocol/packet.h"

// Tells the clients about a change in the fight. This only happens on the server, where Fight::OnReport is set. Callers
// must report a change before its consequences: for example, first the damage, and then the death that it causes. The
// first field of all these messages, PlayTime, is filled in here.
template <class Message, class... Fields>
void Report(const Fields&... fields) {
  const Fight& fight = Fight::Instance();
  if (fight.OnReport) fight.OnReport(NetworkVeltrane::Build<Message>(fight.fBattlePlayTime, fields...));
}

template <class Message>
void Report(typename Message::Fields fields) {
  const Fight& fight = Fight::Instance();
  if (!fight.OnReport) return;
  fields.PlayTime = fight.fBattlePlayTime;
  fight.OnReport(NetworkVeltrane::Build<Message>(fields));
}
