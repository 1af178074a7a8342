#pragma once
#include <string>

namespace NetworkVeltrane {

struct C2S_User_Nickname_Change;  // the request that callers name in PassGate

void SendUserProfileLoad(int UAID, int ShardID);
void SendUserPreferCardID(int CardID);
void SendChangeNickname(const std::string& nickname);
void SendBattleRecordLoad();

}  // namespace NetworkVeltrane
