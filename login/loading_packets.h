#pragma once

namespace NetworkVeltrane {

void LoadUserData();                        // requests the player's data after signing in
void SendZoneReEnterChecker(int is_enter);  // 1 to continue the unfinished battle, 0 to give it up

}  // namespace NetworkVeltrane
