#pragma once
#include <string>

namespace NetworkVeltrane {

struct C2S_User_Card_Upgrade;  // the requests that callers name in PassGate and IsGateOpen
struct C2S_User_Mastery_LevelUP;

// ---- cards and decks ----
void UpdateUserDeck(int slot_index, int deck_index, int card_id);
void SendUserDeckChange(int deckID);
void SendUserCardDeckNameChange(int DeckID, const std::string& NewDeckName);
void SendCardUpgrade(int card_id);

// ---- avatars and emoticons ----
void SendChangeAvatar(int id);
void SendEmoticonSetUse(int scrID, int destID);  // uses the emoticon `scrID` in place of `destID`

// ---- masteries ----
void SendMasterLevelUp(int index, int id);
void SendMasteryRefresh();
void SendMasteryChangeIndex(int index);
void SendUserMasteryDeckNameChange(int DeckID, const std::string& NewDeckName);

}  // namespace NetworkVeltrane
