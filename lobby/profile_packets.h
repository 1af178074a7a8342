#pragma once
#include <string>

namespace NetworkVeltrane {

struct C2S_User_Nickname_Change;  // callers need this type for NetworkManager::PassGate

void SendUserProfileLoad(int account_id, int shard_id);
void SendUserPreferCardID(int card_id);  // chooses the card that is the player's portrait
void SendChangeNickname(const std::string& nickname);
void SendBattleRecordLoad();

}  // namespace NetworkVeltrane
