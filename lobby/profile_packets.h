#pragma once
#include <string>

namespace NetworkVeltrane {

// The type of the request that SendChangeNickname sends. Before calling SendChangeNickname, call
// Network().TryBeginRequest with this type. If it returns false, the previous request is still unanswered, and no new
// one must be sent.
struct C2S_User_Nickname_Change;

// The server sends a `shard_id` together with the account id of each other player, and needs both in this request. For
// the player's own account, `shard_id` is 0.
void SendUserProfileLoad(int account_id, int shard_id);
void SendUserPreferCardID(int card_id);  // chooses the card that is the player's portrait
void SendChangeNickname(const std::string& nickname);
void SendBattleRecordLoad();

}  // namespace NetworkVeltrane
