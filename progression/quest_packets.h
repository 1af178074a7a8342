#pragma once

namespace NetworkVeltrane {

// Types for Network().CanBeginRequest<...>(), which returns false while a request of SendGetAddQuest or
// SendGetChangeQuest is unanswered.
struct C2S_User_Quest_AddQuest;
struct C2S_User_Quest_ChangeQuest;

void SendGetCardPack();
void SendGetDailyReward(int slotID);
void SendGetQuestReward(int slotID);
void SendGetChangeQuest(int slotID);
void SendGetAddQuest(int slotID);
void SendGetRefreshQuest(int slotID);  // not used at present; does the same as SendGetAddQuest
void SendGetUnlockSlot(int slotID);

}  // namespace NetworkVeltrane
