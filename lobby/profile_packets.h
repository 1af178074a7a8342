#pragma once
#include <string>

namespace NetworkVeltrane {

// A request that must not be sent again before the server has answered it. So call Network().TryCloseGate with this
// type before sending it, and send it only if the result is true.
struct C2S_User_Nickname_Change;

// `shard_id` comes from the server together with the account's id. It is 0 for the player's own account.
void SendUserProfileLoad(int account_id, int shard_id);
void SendUserPreferCardID(int card_id);  // chooses the card that is the player's portrait
void SendChangeNickname(const std::string& nickname);
void SendBattleRecordLoad();

}  // namespace NetworkVeltrane
