#pragma once

namespace NetworkVeltrane {

// The requests that SendGetAddQuest and SendGetChangeQuest send. Network().CanBeginRequest<...>() returns false while
// such a request is unanswered.
struct C2S_User_Quest_AddQuest;
struct C2S_User_Quest_ChangeQuest;

void SendGetCardPack();
void SendGetDailyReward(int slotID);
void SendGetQuestReward(int slotID);
void SendGetChangeQuest(int slotID);
void SendGetAddQuest(int slotID);
void SendGetRefreshQuest(int slotID);  // not used; does the same as SendGetAddQuest
void SendGetUnlockSlot(int slotID);

}  // namespace NetworkVeltrane
