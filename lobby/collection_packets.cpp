// Cards, decks, avatars, emoticons and masteries.
#include "account/mastery_info_data.h"
#include "account/reward_packets.h"
#include "account/user_info_manager.h"
#include "lobby/panel_holder.h"
#include "net/packet_handler.h"
#include "net/request.h"
#include "progression/mastery.h"
#include "protocol/collection_generated.h"
#include "ui/ui_manager.h"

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

namespace {

UserInfoManager& Account() { return UserInfoManager::Instance(); }

void RefreshDeckDots() {
  if (const auto lobby = UIManager::Instance().LobbyUIPanelHolder)
    lobby->AddRedDotContentsUpdateInfo(RedDotContentsType::DeckPage);
}
void RefreshMasteries() {
  if (const auto page = UIManager::Instance().MasteryUI) page->Refresh();
}

void OnUserMasteryLevelUp(const S2C_User_Mastery_LevelUP& answer) {
  const auto preset = Account().GetMasteryDeckInfo(answer.NDeckID());
  const auto learned = answer.StChangedMasteryInfo();
  if (answer.NResult() == 0 && preset && learned) {
    preset->AddUserMasteryInfo(learned->NID(), learned->NLevel(), true);
    preset->MasteryPoint = answer.NMasteryPoint();
    RefreshMasteries();
  }
  RefreshDeckDots();
}

void OnUserMasteryRefresh(const S2C_User_Mastery_Refresh& answer) {
  if (answer.NResult() != 0) return;
  Account().ClearUserMasteryInfo();
  for (const auto& preset : Account().UserMasteryDeckInfoList) preset->MasteryPoint = answer.NMasteryPoint();
  Account().AddUserItemInfo(ItemsOf(answer.StChangedItemInfoList()));
  RefreshMasteries();
  if (UIManager::Instance().currentUI == CurrentUIType::Lobby) RefreshDeckDots();
}

}  // namespace

void PacketHandler::AddCollectionHandlers() { AddAction(OnUserMasteryLevelUp, OnUserMasteryRefresh); }

}  // namespace NetworkVeltrane
