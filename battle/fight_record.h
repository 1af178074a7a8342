#pragma once
// Records a fight that this program decides, as the messages that a server streams about it.
#include "battle/fight.h"
#include "protocol/battle_character_generated.h"
#include "protocol/packet.h"

// Passes a message to Fight::OnTold. Each operation that has a message calls this once it is sure to happen, and before
// its consequences, so that the messages are in the right order.
template <class Message, class... Fields>
void Tell(const Fields&... fields) {
  const Fight& battle = Fight::Instance();
  if (battle.OnTold) battle.OnTold(NetworkVeltrane::Build<Message>(battle.fBattlePlayTime, fields...));
}
