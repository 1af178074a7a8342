// The functions of UserInfoManager for cards, decks, emoticons, avatars and masteries. The data tables list everything
// that players can own; the server tells what this player owns.
#include "account/avatar_data_info.h"
#include "account/card_data_info.h"
#include "account/emoticon_data_info.h"
#include "account/mastery_info_data.h"
#include "account/user_info_manager.h"
#include "engine/format.h"
#include "tables/avatar_tables.h"
#include "tables/text_tables.h"

namespace {

constexpr size_t DeckSize = 8, DeckCount = 6, EmoticonSlots = 6;

template <class Record>
Shared<Record> Find(const tsl::ordered_map<int, Shared<Record>>& records, int id) {
  const auto found = records.find(id);
  return found == records.end() ? nullptr : found->second;
}

int CountOf(const auto& records, auto matches) {
  return static_cast<int>(std::ranges::count_if(records, [&](const auto& entry) { return matches(*entry.second); }));
}

const UserInfoManager::Deck NoDeck(DeckSize);

}  // namespace

// ---- cards and decks ----

void UserInfoManager::InitializeCardData() {
  if (!CardDataDic.empty()) return;
  for (const auto& row : TBL::CARDDATA_TABLE::RowsRef()) {
    if (row->CardType == E_CARDTYPE::Monster || row->OnOff != 1) continue;
    const auto card = std::make_shared<CardDataInfo>();
    card->SetCardData(row->CardID, 0, 0);
    CardDataDic.emplace(row->CardID, card);
  }
}

Shared<CardDataInfo> UserInfoManager::GetCardDataInfo(int card_id) const { return Find(CardDataDic, card_id); }

int UserInfoManager::UseCardCount() const {
  return CountOf(CardDataDic, [](const CardDataInfo& card) { return card.CardCount > 0; });
}

int UserInfoManager::GetNewCardCount() const {
  return CountOf(CardDataDic, [](const CardDataInfo& card) { return card.NewCard; });
}

int UserInfoManager::GetEnableLevelupCardCount() const {
  return CountOf(CardDataDic, [](const CardDataInfo& card) { return card.IsEnableLevelup(); });
}

void UserInfoManager::SetUserDeckInfo(const List<List<int>>& deck_list) {
  for (const List<int>& cards : deck_list) {
    Deck& deck = UserDeckCard.emplace_back(DeckSize);
    for (size_t slot = 0; slot < std::min(cards.size(), DeckSize); ++slot) deck[slot] = GetCardDataInfo(cards[slot]);
    UserDeckNameList.emplace_back();
  }
}

void UserInfoManager::AddUserDeckNameInfo(int deck_id, const std::string& deck_name) {
  if (deck_id < 0 || static_cast<size_t>(deck_id) >= std::min(DeckCount, UserDeckNameList.size())) return;
  UserDeckNameList[deck_id] = deck_name;
}

const UserInfoManager::Deck& UserInfoManager::GetDeckCardList(int deck_index, bool make_current) {
  if (make_current) CurDeckCardIndex = deck_index;
  const auto index = static_cast<size_t>(deck_index);
  return index < UserDeckCard.size() ? UserDeckCard[index] : NoDeck;
}

const UserInfoManager::Deck& UserInfoManager::GetCurDeckCardList() const {
  const auto index = static_cast<size_t>(CurDeckCardIndex);
  return index < UserDeckCard.size() ? UserDeckCard[index] : NoDeck;
}

std::string UserInfoManager::GetCurDeckName() const {
  const auto index = static_cast<size_t>(CurDeckCardIndex);
  if (index < UserDeckNameList.size() && !UserDeckNameList[index].empty()) return UserDeckNameList[index];
  return engine::Format(TBL::Text("CardPreset_Title"), CurDeckCardIndex + 1);
}

// ---- emoticons and avatars ----

void UserInfoManager::InitializeEmoticonData() {
  if (!EmoticonDataDic.empty() || !UsedEmoticonList.empty()) return;
  for (const auto& row : TBL::EMOTICONDATA_TABLE::RowsRef()) {
    const auto emoticon = std::make_shared<EmoticonDataInfo>(row->EmoID);
    if (row->OnOff == 1) EmoticonDataDic[row->EmoID] = emoticon;
    // The first six emoticons of the table are used until the server sends the player's choice.
    if (UsedEmoticonList.size() < EmoticonSlots) UsedEmoticonList.push_back(emoticon);
  }
}

Shared<EmoticonDataInfo> UserInfoManager::GetEmoticonDataInfo(int emoticon_id) const {
  return Find(EmoticonDataDic, emoticon_id);
}

int UserInfoManager::GetNewEmoticonCount() const {
  return CountOf(EmoticonDataDic, [](const EmoticonDataInfo& info) { return info.IsHaved && info.IsNew; });
}

void UserInfoManager::InitializeAvatarData() {
  if (!AvatarInfoDic.empty()) return;
  for (const auto& row : TBL::AVATARINFODATA_TABLE::RowsRef())
    if (row->OnOff == 1)
      AvatarInfoDic[row->AVTCardID] = std::make_shared<AvatarDataInfo>(row->AVTCardID, row->AVTCardRating);
}

Shared<AvatarDataInfo> UserInfoManager::GetAvatarDataInfo(int avatar_id) const {
  return Find(AvatarInfoDic, avatar_id);
}

void UserInfoManager::UseAvatar(int id) {
  if (GetAvatarDataInfo(id)) CurAvatarID = id;
  for (const auto& [avatar_id, avatar] : AvatarInfoDic) avatar->IsUsed = avatar_id == CurAvatarID;
}

int UserInfoManager::GetNewAvatarCount() const {
  return CountOf(AvatarInfoDic, [](const AvatarDataInfo& info) { return info.IsHaved && info.IsNew; });
}

// ---- masteries ----

void UserInfoManager::CreateUserMasteryList() {
  std::ranges::copy(MasteryDeckInfoData::NewPresets(), std::back_inserter(UserMasteryDeckInfoList));
}

void UserInfoManager::ClearUserMasteryInfo() { UserMasteryDeckInfoList = MasteryDeckInfoData::NewPresets(); }

Shared<MasteryDeckInfoData> UserInfoManager::GetMasteryDeckInfo(int deck_id) const {
  return First(UserMasteryDeckInfoList, &MasteryDeckInfoData::DeckID, deck_id);
}

Shared<MasteryInfoData> UserInfoManager::GetUserMasteryInfo(int id) const {
  const auto preset = GetMasteryDeckInfo(CurMasteryIndex);
  return preset ? First(preset->infoList, &MasteryInfoData::Id, id) : nullptr;
}

void UserInfoManager::AddUserMasteryDeckNameInfo(int deck_id, const std::string& deck_name) {
  if (const auto preset = GetMasteryDeckInfo(deck_id)) preset->MasteryDeckName = deck_name;
}

std::string UserInfoManager::GetCurUserMasteryDeckName() const {
  const auto preset = GetMasteryDeckInfo(CurMasteryIndex);
  if (preset && !preset->MasteryDeckName.empty()) return preset->MasteryDeckName;
  return engine::Format(TBL::Text("SoulStonePreset_Title"), CurMasteryIndex + 1);
}

bool UserInfoManager::IsEnableUserMasteryReset() const {
  return std::ranges::any_of(UserMasteryDeckInfoList, [](const auto& preset) {
    return std::ranges::any_of(preset->infoList, [](const auto& mastery) { return mastery->level > 0; });
  });
}

int UserInfoManager::CurMasteryPoint() const {
  const auto preset = GetMasteryDeckInfo(CurMasteryIndex);
  return preset ? preset->MasteryPoint : 0;
}
