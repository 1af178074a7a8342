#pragma once

namespace NetworkVeltrane {

void SendSubMissionReward(int SubMissionID);
void SendMissionReward();

}  // namespace NetworkVeltrane
