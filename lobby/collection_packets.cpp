// Cards, decks, avatars, emoticons and masteries.
#include "lobby/collection_packets.h"

#include "account/analytics_event_manager.h"
#include "account/apps_flyer_manager.h"
#include "account/card_data_info.h"
#include "account/emoticon_data_info.h"
#include "account/mastery_info_data.h"
#include "account/reward_packets.h"
#include "account/user_info_manager.h"
#include "core/sound_manager.h"
#include "engine/amount.h"
#include "engine/format.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/lobby_emoticon.h"
#include "lobby/new_card_info_popup.h"
#include "lobby/panel_holder.h"
#include "net/net_utils.h"
#include "net/packet_handler.h"
#include "net/request.h"
#include "progression/mastery.h"
#include "progression/mastery_popups.h"
#include "protocol/collection_generated.h"
#include "tables/text_tables.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

// ---- requests ----

static std::uint8_t Byte(int number) { return static_cast<std::uint8_t>(number); }
static bool IsByte(int number) { return number == Byte(number); }
static bool IsName(int DeckID, const std::string& name) { return DeckID >= 0 && DeckID <= 5 && !name.empty(); }

void UpdateUserDeck(int slot_index, int deck_index, int card_id) {
  Send<C2S_User_Deck_Update>(slot_index, deck_index, card_id);
}
void SendUserDeckChange(int deckID) { SendReliably<C2S_User_Deck_Change>(Byte(deckID)); }
void SendUserCardDeckNameChange(int DeckID, const std::string& NewDeckName) {
  if (IsName(DeckID, NewDeckName))
    SendReliably<C2S_User_Deck_Name_Update>(Record<UserDeckNameInfo>(Byte(DeckID), NewDeckName));
}
void SendCardUpgrade(int card_id) { Send<C2S_User_Card_Upgrade>(card_id); }
void SendChangeAvatar(int id) { Send<C2S_User_Avatar_Change>(id); }

struct EmoticonChange {
  int chosen, replaced;
};
static List<EmoticonChange> emoticon_changes;  // requests without an answer so far

// The request names the emoticon to replace, not its place. Earlier requests without an answer may put another emoticon
// there first, so `destID` is adjusted to them.
void SendEmoticonSetUse(int scrID, int destID) {
  if (Network().IsGateOpen<C2S_User_Emoticon_SetUse>()) emoticon_changes.clear();  // then no more answers will come
  for (const auto& [chosen, replaced] : emoticon_changes)
    destID = destID == replaced ? chosen : destID == chosen ? replaced : destID;
  if (destID == scrID) return;  // requested already
  Network().PassGate<C2S_User_Emoticon_SetUse>();
  emoticon_changes.push_back({scrID, destID});
  Send<C2S_User_Emoticon_SetUse>(scrID, destID);
}

void SendMasterLevelUp(int index, int id) {
  if (IsByte(index) && IsByte(id)) SendOnce<C2S_User_Mastery_LevelUP>(Byte(index), id);
}
void SendMasteryRefresh() { SendOnce<C2S_User_Mastery_Refresh>(0); }
void SendMasteryChangeIndex(int index) {
  if (IsByte(index)) SendReliably<C2S_User_Mastery_DeckChange>(Byte(index));
}
void SendUserMasteryDeckNameChange(int DeckID, const std::string& NewDeckName) {
  if (IsName(DeckID, NewDeckName))
    SendReliably<C2S_User_Mastery_Name_Update>(Record<UserMasteryNameInfo>(Byte(DeckID), NewDeckName));
}

// ---- answers ----

namespace {

void RefreshMasteries() {
  if (const auto page = UI().MasteryUI) page->Refresh();
}

void OnUserMasteryLevelUp(const S2C_User_Mastery_LevelUP& answer) {
  Network().OpenGate<C2S_User_Mastery_LevelUP>();
  const auto preset = User().GetMasteryDeckInfo(answer.NDeckID());
  const auto learned = answer.StChangedMasteryInfo();
  if (answer.NResult() == 0 && preset && learned) {
    preset->AddUserMasteryInfo(learned->NID(), learned->NLevel(), true);
    preset->MasteryPoint = User().ShownMasteryPoints(answer.NMasteryPoint());
    RefreshMasteries();
  }
  if (const auto next = MasteryLevelUpPopup::GetPopup(); next && next->shown() && !next->IsClosing())
    next->SetPopup(next->curIcon);
  RefreshDot(RedDotContentsType::DeckPage);
}

void OnUserMasteryRefresh(const S2C_User_Mastery_Refresh& answer) {
  Network().OpenGate<C2S_User_Mastery_Refresh>();
  if (answer.NResult() != 0) return;
  const auto before = User().UserMasteryDeckInfoList;
  User().ClearUserMasteryInfo();
  for (const auto& preset : User().UserMasteryDeckInfoList)
    preset->MasteryPoint = User().ShownMasteryPoints(answer.NMasteryPoint());
  for (const auto& preset : before) User().AddUserMasteryDeckNameInfo(preset->DeckID, preset->MasteryDeckName);
  User().AddUserItemInfo(ItemsOf(answer.StChangedItemInfoList()));
  RefreshMasteries();
  RefreshDot(RedDotContentsType::DeckPage);
}

Ref<LobbyDeckInfo> Editor() { return UI().lobbyDeckInfo; }

// The record holds totals, while that of a level-up holds changes.
void OnUserCardUpdate(const S2C_User_Card_Update& notice) {
  if (notice.Result() != 0 || !notice.CardInfo()) return;
  const st_card_info& record = *notice.CardInfo();
  Shared<CardDataInfo> card = User().GetCardDataInfo(record.Index());
  if (!card) {
    if (!TBL::CARDDATA_TABLE::FindById(record.Index())) return;  // a card that this version of the client doesn't know
    card = std::make_shared<CardDataInfo>();
    card->SetCardData(record.Index(), record.Count(), record.Level());
    User().CardDataDic[record.Index()] = card;
  }
  card->CardCount = record.Count();
  card->Level = record.Level();
  card->CardDataRefresh();
  User().CollectionChanged();
}

void OnUserDeckUpdate(const S2C_User_Deck_Update& answer) {
  static constexpr int PlaceSound = 100005;
  const engine::Finally done{[] {
    if (Editor()) Editor()->SetLobbyCardPosition();
  }};
  NetUtils::Validate().ValidateSign(NetworkValidator::USER_DECK_UPDATE);
  if (answer.Result() != 0 || !answer.DeckInfo()) return;
  UserInfoManager::Deck& deck = User().UserDeckCard[answer.DeckInfo()->Slot()];
  const auto& ids = answer.DeckInfo()->Deck();
  for (size_t i = 0; i < std::min<size_t>(ids.size(), deck.size()); ++i)
    if (const auto card = User().GetCardDataInfo(ids[i]); card && std::exchange(deck[i], card) != card)
      if (Editor() && &deck == &User().GetCurDeckCardList()) Editor()->Land(*Editor()->DeckCardList[i]);
  Sounds().PlaySound(PlaceSound);
}

// Applies the changes to the card. The level-up page adds experience and mastery points to the account.
void LevelUp(const st_card_info& change) {
  const auto card = User().GetCardDataInfo(change.Index());
  if (!card) return;
  card->CardCount = ClampedSum(card->CardCount, change.Count());
  card->Level = ClampedSum(card->Level, change.Level());
  card->CardDataRefresh();
  if (Editor())
    if (const auto shown = Editor()->LobbyCardDic.find(card->CardID); shown != Editor()->LobbyCardDic.end())
      shown->second->RefreshCard();
  AnalyticsEventManager::Instance().SendAE_CardLevelUp(card->CardID, card->Level);
  const StringMap<std::string> values{{"af_param_1", engine::ToText(card->CardID)}};
  AppsFlyerManager& attribution = AppsFlyerManager::Instance();
  if (card->Level == 5) attribution.SendAFEventOnce("AF_FirstCardLevel5", AFEvent::FIRST_CARD_LEVEL5, values);
  if (card->Level == 9) attribution.SendAFEventOnce("AF_FirstCardLevel9", AFEvent::FIRST_CARD_LEVEL9, values);
}

void OnRecvCardUpgrade(const S2C_User_Card_Upgrade& answer) {
  const engine::Finally done{[] {
    Network().OpenGate<C2S_User_Card_Upgrade>();
    if (const auto popup = UI().cardInfoPopup.As<NewCardInfoPopup>(); popup && popup->shown()) popup->Refresh(false);
    if (Editor()) Editor()->SetLobbyCardPosition();
    RefreshDot(RedDotContentsType::DeckPage);
  }};
  NetUtils::Validate().ValidateSign(NetworkValidator::USER_DECK_UPDATE);
  if (answer.NResult() != 0)
    return Popups().Refuse(TBL::Explained("Fault_Request", "Card Upgrade Error : {0}", answer.NResult()));
  int experience = 0, mastery_points = 0;
  List<UserItemInfo> others;
  for (const ItemInfo* change : answer.StChangedItemInfoList()) {
    const UserItemInfo item{change->ItemID(), change->ItemCount()};
    switch (item.ItemType) {
      case UserItemType::Exp: experience = ClampedSum(experience, item.ItemCount); break;
      case UserItemType::MasteryPoint: mastery_points = ClampedSum(mastery_points, item.ItemCount); break;
      default: others.push_back(item);
    }
  }
  User().AddUserItemInfo(others);
  if (!answer.StChangedCardInfo()) return;
  LevelUp(*answer.StChangedCardInfo());
  if (experience <= 0 && mastery_points <= 0) return;
  UI().SetCardLevelUpUI(answer.StChangedCardInfo()->Index(), experience, answer.NUserLevel(), mastery_points);
  if (const auto popup = UI().cardInfoPopup.As<NewCardInfoPopup>()) popup->SetVideoPause(true);
}

void Place(const EmoticonInfo& record) {
  const auto emoticon = User().GetEmoticonDataInfo(record.NID());
  if (!emoticon) return;
  emoticon->IsHaved = true;
  emoticon->IsUsed = record.NSlot() > 0 && record.NSlot() <= User().UsedEmoticonList.size();
  if (!emoticon->IsUsed) return;
  const size_t place = record.NSlot() - 1u;
  User().UsedEmoticonList[place] = emoticon;
  if (Editor() && place < Editor()->UsedEmoticonList.size()) Editor()->Land(*Editor()->UsedEmoticonList[place]);
}

void OnRecvEmoticonSetUse(const S2C_User_Emoticon_SetUse& answer) {
  if (!emoticon_changes.empty()) emoticon_changes.erase(emoticon_changes.begin());
  if (emoticon_changes.empty()) Network().OpenGate<C2S_User_Emoticon_SetUse>();
  if (answer.NResult() == 0) {
    if (answer.StSourceInfo()) Place(*answer.StSourceInfo());
    if (answer.StTargetInfo()) Place(*answer.StTargetInfo());
  }
  if (Editor()) Editor()->UpdateLobbyEmoticon();
}

// The deck editor is gone if a battle has begun meanwhile.
void OnRecvUserAvatarChange(const S2C_User_Avatar_Change& answer) {
  if (answer.NResult() != 0) return;
  User().UseAvatar(answer.NCardID());
  if (Editor()) Editor()->AvatarChange(answer.NCardID());
}

}  // namespace

void PacketHandler::AddCollectionHandlers() {
  AddAction(OnUserMasteryLevelUp, OnUserMasteryRefresh, OnUserCardUpdate, OnUserDeckUpdate, OnRecvCardUpgrade,
      OnRecvEmoticonSetUse, OnRecvUserAvatarChange);
}

}  // namespace NetworkVeltrane
