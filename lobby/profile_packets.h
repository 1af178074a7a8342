#pragma once
#include <string>

namespace NetworkVeltrane {

// Call SendChangeNickname only if Network().TryBeginRequest<C2S_User_Nickname_Change>() returns true. If it returns
// false, the previous request is still unanswered.
struct C2S_User_Nickname_Change;

// Requests a player's profile. The server has sent the `account_id` and the `shard_id` of other players. For the
// player's own account, `shard_id` is 0.
void SendUserProfileLoad(int account_id, int shard_id);
void SendUserPreferCardID(int card_id);  // chooses the card that is the player's portrait
void SendChangeNickname(const std::string& nickname);
void SendBattleRecordLoad();

}  // namespace NetworkVeltrane
