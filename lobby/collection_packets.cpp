// Cards, decks, avatars, emoticons and masteries.
#include "net/packet_handler.h"
#include "net/request.h"
#include "protocol/collection_generated.h"

namespace NetworkVeltrane {

// ---- requests ----------------------------------------------------------------------------

static std::uint8_t Byte(int number) { return static_cast<std::uint8_t>(number); }
static bool IsByte(int number) { return number == Byte(number); }
static bool IsName(int DeckID, const std::string& name) { return DeckID >= 0 && DeckID <= 5 && !name.empty(); }

void NetworkManager::UpdateUserDeck(int slot_index, int deck_index, int card_id) {
  Send<C2S_User_Deck_Update>(slot_index, deck_index, card_id);
}
void NetworkManager::SendUserDeckChange(int deckID) { Send<C2S_User_Deck_Change>(Byte(deckID)); }
void NetworkManager::SendUserCardDeckNameChange(int DeckID, const std::string& NewDeckName) {
  if (IsName(DeckID, NewDeckName)) Send<C2S_User_Deck_Name_Update>(Record<UserDeckNameInfo>(Byte(DeckID), NewDeckName));
}
void NetworkManager::SendCardUpgrade(int card_id) { Send<C2S_User_Card_Upgrade>(card_id); }
void NetworkManager::SendChangeAvatar(int id) { Send<C2S_User_Avatar_Change>(id); }
void NetworkManager::SendEmoticonSetUse(int scrID, int destID) { Send<C2S_User_Emoticon_SetUse>(scrID, destID); }

void NetworkManager::SendMasterLevelUp(int index, int id) {
  if (IsByte(index) && IsByte(id)) Send<C2S_User_Mastery_LevelUP>(Byte(index), id);
}
void NetworkManager::SendMasteryRefresh() { Send<C2S_User_Mastery_Refresh>(0); }
void NetworkManager::SendMasteryChangeIndex(int index) {
  if (IsByte(index)) Send<C2S_User_Mastery_DeckChange>(Byte(index));
}
void NetworkManager::SendUserMasteryDeckNameChange(int DeckID, const std::string& NewDeckName) {
  if (IsName(DeckID, NewDeckName))
    Send<C2S_User_Mastery_Name_Update>(Record<UserMasteryNameInfo>(Byte(DeckID), NewDeckName));
}

// ---- answers -----------------------------------------------------------------------------

void PacketHandler::AddCollectionHandlers() {}

}  // namespace NetworkVeltrane
