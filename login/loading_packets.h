#pragma once

namespace NetworkVeltrane {

// The account at the login.
void LoadUserData();
void SendZoneReEnterChecker(int isEnter);  // 1 to continue the unfinished battle, 0 to give it up

}  // namespace NetworkVeltrane
