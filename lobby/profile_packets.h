#pragma once
#include <string>

namespace NetworkVeltrane {

struct C2S_User_Nickname_Change;

// Requests a player's profile. For another player, pass the two ids that the server has sent together with the player's
// name, for example in a ranking. For the player's own account, `shard_id` is 0.
void SendUserProfileLoad(int account_id, int shard_id);
void SendUserPreferCardID(int card_id);  // chooses the card that is the player's portrait
// Call this function only if Network().TryBeginRequest<C2S_User_Nickname_Change>() returns true. If it returns false,
// the previous request is still unanswered.
void SendChangeNickname(const std::string& nickname);
void SendBattleRecordLoad();

}  // namespace NetworkVeltrane
