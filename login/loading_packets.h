#pragma once

namespace NetworkVeltrane {

void LoadUserData();                       // requests the account after signing in
void SendZoneReEnterChecker(int isEnter);  // 1 to continue the unfinished battle, 0 to give it up

}  // namespace NetworkVeltrane
