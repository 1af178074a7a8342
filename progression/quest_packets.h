#pragma once

namespace NetworkVeltrane {

// Types for Network().CanBeginRequest<...>(), which returns false while a request of SendGetAddQuest or
// SendGetChangeQuest is unanswered.
struct C2S_User_Quest_AddQuest;
struct C2S_User_Quest_ChangeQuest;

void SendGetCardPack();
void SendGetDailyReward(int slot_id);
void SendGetQuestReward(int slot_id);
void SendGetChangeQuest(int slot_id);
void SendGetAddQuest(int slot_id);
void SendGetRefreshQuest(int slot_id);  // not used at present; does the same as SendGetAddQuest
void SendGetUnlockSlot(int slot_id);

}  // namespace NetworkVeltrane
