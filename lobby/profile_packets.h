#pragma once
#include <string>

namespace NetworkVeltrane {

struct C2S_User_Nickname_Change;  // for Network().EndRequest<Type>()

// Requests the profile of a player. For the player of this client, pass User().AccountUID and 0. For other players,
// pass the two ids that the server has sent, for example in a ranking.
void SendUserProfileLoad(int account_id, int shard_id);
void SendUserPreferCardID(int card_id);                // chooses the card that is the player's portrait
bool SendChangeNickname(const std::string& nickname);  // returns false while the previous request is unanswered
void SendBattleRecordLoad();

}  // namespace NetworkVeltrane
