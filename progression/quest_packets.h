#pragma once

namespace NetworkVeltrane {

struct C2S_User_Quest_AddQuest;  // for screens, which check these gates
struct C2S_User_Quest_ChangeQuest;

void SendGetCardPack();
void SendGetDailyReward(int slotID);
void SendGetQuestReward(int slotID);
void SendGetChangeQuest(int slotID);
void SendGetAddQuest(int slotID);
void SendGetRefreshQuest(int slotID);
void SendGetUnlockSlot(int slotID);

}  // namespace NetworkVeltrane
