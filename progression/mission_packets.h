#pragma once

namespace NetworkVeltrane {

void SendSubMissionReward(int sub_mission_id);
void SendMissionReward();

}  // namespace NetworkVeltrane
