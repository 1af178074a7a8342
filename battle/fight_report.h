#pragma once
#include "battle/fight.h"
#include "protocol/battle_character_generated.h"
#include "protocol/packet.h"

// Builds the message that tells clients about a change in the fight, and passes it to Fight::OnReport, which only the
// server sets. Callers must report a change before its consequences: for example, first the damage, and then the death
// that it causes.
template <class Message, class... Fields>
void Report(const Fields&... fields) {
  const Fight& fight = Fight::Instance();
  if (fight.OnReport) fight.OnReport(NetworkVeltrane::Build<Message>(fight.fBattlePlayTime, fields...));
}
