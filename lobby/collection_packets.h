#pragma once
#include <string>

namespace NetworkVeltrane {

struct C2S_User_Mastery_LevelUP;  // for Network().CanBeginRequest<Type>()

// ---- cards and decks ----
void UpdateUserDeck(int deck, int position, int card_id);  // puts the card at this position of the deck
void SendUserDeckChange(int deck);                         // makes this deck the current one
void SendUserCardDeckNameChange(int deck, const std::string& new_name);
void SendCardUpgrade(int card_id);

// ---- avatars and emoticons ----
void SendChangeAvatar(int id);
void SendEmoticonSetUse(int chosen, int replaced);  // uses the emoticon `chosen` in place of `replaced`

// ---- masteries ----
// Masteries strengthen the player in battles. There are six presets, each with its own levels of all masteries.
// `preset` is the index of a preset.
void SendMasterLevelUp(int preset, int mastery_id);
void SendMasteryRefresh();                // resets the levels in all presets, for a price
void SendMasteryChangeIndex(int preset);  // makes this preset the current one
void SendUserMasteryDeckNameChange(int preset, const std::string& new_name);

}  // namespace NetworkVeltrane
