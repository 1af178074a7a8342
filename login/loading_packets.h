#pragma once

namespace NetworkVeltrane {

// Requests for the account after signing in.
void LoadUserData();
void SendZoneReEnterChecker(int isEnter);  // 1 to continue the unfinished battle, 0 to give it up

}  // namespace NetworkVeltrane
