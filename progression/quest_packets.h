#pragma once

namespace NetworkVeltrane {

struct C2S_User_Quest_AddQuest;  // callers pass these types to Network().IsGateOpen
struct C2S_User_Quest_ChangeQuest;

void SendGetCardPack();
void SendGetDailyReward(int slotID);
void SendGetQuestReward(int slotID);
void SendGetChangeQuest(int slotID);
void SendGetAddQuest(int slotID);
void SendGetRefreshQuest(int slotID);
void SendGetUnlockSlot(int slotID);

}  // namespace NetworkVeltrane
