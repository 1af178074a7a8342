// Requests that concern cards, decks, avatars, emoticons and masteries, and the handlers of the answers.
#include "lobby/collection_packets.h"

#include "account/analytics_event_manager.h"
#include "account/apps_flyer_manager.h"
#include "account/card_data_info.h"
#include "account/emoticon_data_info.h"
#include "account/mastery_info_data.h"
#include "account/reward_packets.h"
#include "account/user_info_manager.h"
#include "core/sound_manager.h"
#include "engine/clamped_int.h"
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
#include "ui/system_popup.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

// ---- requests ----

static std::uint8_t ToByte(int number) { return static_cast<std::uint8_t>(number); }
static bool FitsByte(int number) { return number == ToByte(number); }
static bool IsValidRenaming(int deck, const std::string& new_name) {
  return deck >= 0 && deck <= 5 && !new_name.empty();
}

void UpdateUserDeck(int deck, int position, int card_id) { Send<C2S_User_Deck_Update>(deck, position, card_id); }
void SendUserDeckChange(int deck) { SendReliably<C2S_User_Deck_Change>(ToByte(deck)); }
void SendUserCardDeckNameChange(int deck, const std::string& new_name) {
  if (IsValidRenaming(deck, new_name))
    SendReliably<C2S_User_Deck_Name_Update>(Record<UserDeckNameInfo>(ToByte(deck), new_name));
}
void SendCardUpgrade(int card_id) { SendUnlessPending<C2S_User_Card_Upgrade>(card_id); }
void SendChangeAvatar(int id) { Send<C2S_User_Avatar_Change>(id); }

struct EmoticonChange {
  int chosen, replaced;
};
static List<EmoticonChange> unanswered_changes;

// The screen shows the old emoticons until the server has answered. So if the player replaces A by B, and then at once
// A by C, the second request must replace B instead of A.
void SendEmoticonSetUse(int chosen, int replaced) {
  // If no request is pending, the changes that are still in the list will get no answer. This happens when the client
  // has moved to another server.
  if (Network().CanBeginRequest<C2S_User_Emoticon_SetUse>()) unanswered_changes.clear();
  // Each earlier change swaps the places of two emoticons. Finds the emoticon that will be in the slot of `replaced`
  // after these changes.
  for (const EmoticonChange& earlier : unanswered_changes) {
    if (replaced == earlier.replaced)
      replaced = earlier.chosen;
    else if (replaced == earlier.chosen)
      replaced = earlier.replaced;
  }
  if (replaced == chosen) return;  // the earlier requests already lead to this result
  Network().TryBeginRequest<C2S_User_Emoticon_SetUse>();
  unanswered_changes.push_back({chosen, replaced});
  Send<C2S_User_Emoticon_SetUse>(chosen, replaced);
}

void SendMasterLevelUp(int preset, int mastery_id) {
  if (FitsByte(preset) && FitsByte(mastery_id)) SendUnlessPending<C2S_User_Mastery_LevelUP>(ToByte(preset), mastery_id);
}
void SendMasteryRefresh() { SendUnlessPending<C2S_User_Mastery_Refresh>(0); }
void SendMasteryChangeIndex(int preset) {
  if (FitsByte(preset)) SendReliably<C2S_User_Mastery_DeckChange>(ToByte(preset));
}
void SendUserMasteryDeckNameChange(int preset, const std::string& new_name) {
  if (IsValidRenaming(preset, new_name))
    SendReliably<C2S_User_Mastery_Name_Update>(Record<UserMasteryNameInfo>(ToByte(preset), new_name));
}

// ---- answers ----

namespace {

void RefreshMasteries() {
  if (const auto mastery_page = UI().MasteryUI) mastery_page->Refresh();
}

void RefreshOpenMastery() {
  if (const auto popup = MasteryLevelUpPopup::GetPopup()) popup->Refresh();
}

void OnUserMasteryLevelUp(const S2C_User_Mastery_LevelUP& answer) {
  Network().EndRequest<C2S_User_Mastery_LevelUP>();
  const auto preset = User().GetMasteryDeckInfo(answer.NDeckID());
  const auto learned = answer.StChangedMasteryInfo();
  if (answer.NResult() == 0 && preset && learned) {
    preset->AddUserMasteryInfo(learned->NID(), learned->NLevel(), /*is_level_up=*/true);
    preset->MasteryPoint = User().ShownMasteryPoints(answer.NMasteryPoint());
    RefreshMasteries();
  }
  RefreshOpenMastery();
  RefreshDot(RedDotContentsType::DeckPage);
}

// The player has reset all masteries, and gets the spent points back.
void OnUserMasteryRefresh(const S2C_User_Mastery_Refresh& answer) {
  Network().EndRequest<C2S_User_Mastery_Refresh>();
  if (answer.NResult() != 0) return;
  const auto old_presets = User().UserMasteryDeckInfoList;
  User().ClearUserMasteryInfo();
  for (const auto& preset : User().UserMasteryDeckInfoList)
    preset->MasteryPoint = User().ShownMasteryPoints(answer.NMasteryPoint());
  for (const auto& preset : old_presets) User().AddUserMasteryDeckNameInfo(preset->DeckID, preset->MasteryDeckName);
  User().AddUserItemInfo(ItemsOf(answer.StChangedItemInfoList()));
  RefreshMasteries();
  RefreshOpenMastery();
  RefreshDot(RedDotContentsType::DeckPage);
}

Ref<LobbyDeckInfo> DeckEditor() { return UI().lobbyDeckInfo; }  // null during battles

// S2C_User_Card_Update holds the card's new count and level, while S2C_User_Card_Upgrade holds the differences.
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
    if (DeckEditor()) DeckEditor()->SetLobbyCardPosition();
    if (const auto mastery_page = UI().MasteryUI) mastery_page->ShowDeck();
  }};
  NetUtils::Validate().ValidateSign(NetworkValidator::USER_DECK_UPDATE);
  // The deck would have no character left. LobbyDeckInfo::RequestCardExchange only checks this for support cards.
  if (answer.Result() == static_cast<int>(SERVER_ERROR::WRONG_CARD_SLOT))
    SystemPopup::ShowPopup(TBL::Text("Deck_Alert_LimitCharacterCard"));
  if (answer.Result() != 0 || !answer.DeckInfo()) return;
  UserInfoManager::Deck& deck = User().UserDeckCard[answer.DeckInfo()->Slot()];
  const auto& ids = answer.DeckInfo()->Deck();
  const bool is_shown = DeckEditor() && &deck == &User().GetCurDeckCardList();
  for (size_t i = 0; i < std::min<size_t>(ids.size(), deck.size()); ++i) {
    const auto card = User().GetCardDataInfo(ids[i]);
    if (!card || card == deck[i]) continue;
    deck[i] = card;
    if (is_shown) LobbyDeckInfo::AnimatePlacedItem(*DeckEditor()->DeckCardList[i]);
  }
  Sounds().PlaySound(PlaceSound);
}

void ReportCardLevel(const CardDataInfo& card) {
  AnalyticsEventManager::Instance().SendAE_CardLevelUp(card.CardID, card.Level);
  const StringMap<std::string> values{{"af_param_1", engine::ToText(card.CardID)}};
  AppsFlyerManager& attribution = AppsFlyerManager::Instance();
  if (card.Level == 5) attribution.SendAFEventOnce("AF_FirstCardLevel5", AFEvent::FIRST_CARD_LEVEL5, values);
  if (card.Level == 9) attribution.SendAFEventOnce("AF_FirstCardLevel9", AFEvent::FIRST_CARD_LEVEL9, values);
}

// Updates the card in the account and on the screen. The experience and the mastery points of the level-up are added to
// the account later, by CardLevelUpUI.
void ApplyLevelUp(const st_card_info& change) {
  const auto card = User().GetCardDataInfo(change.Index());
  if (!card) return;
  card->CardCount = ClampedSum(card->CardCount, change.Count());
  card->Level = ClampedSum(card->Level, change.Level());
  card->CardDataRefresh();
  if (DeckEditor())
    if (const auto entry = DeckEditor()->LobbyCardDic.find(card->CardID); entry != DeckEditor()->LobbyCardDic.end())
      entry->second->RefreshCard();
  ReportCardLevel(*card);
}

void OnRecvCardUpgrade(const S2C_User_Card_Upgrade& answer) {
  const engine::Finally done{[] {
    Network().EndRequest<C2S_User_Card_Upgrade>();
    if (const auto popup = UI().cardInfoPopup.As<NewCardInfoPopup>(); popup && popup->shown())
      popup->Refresh(/*restarts_video=*/false);
    if (DeckEditor()) DeckEditor()->SetLobbyCardPosition();
    RefreshDot(RedDotContentsType::DeckPage);
  }};
  NetUtils::Validate().ValidateSign(NetworkValidator::USER_DECK_UPDATE);  // upgrades count as changes of a deck
  if (answer.NResult() != 0) {
    Popups().ShowRefusal(TBL::MessageWithResult("Fault_Request", "Card Upgrade Error : {0}", answer.NResult()));
    return;
  }
  int experience = 0, mastery_points = 0;
  List<UserItemInfo> other_items;
  for (const ItemInfo* change : answer.StChangedItemInfoList()) {
    const UserItemInfo item{change->ItemID(), change->ItemCount()};
    switch (item.ItemType) {
      case UserItemType::Exp: experience = ClampedSum(experience, item.ItemCount); break;
      case UserItemType::MasteryPoint: mastery_points = ClampedSum(mastery_points, item.ItemCount); break;
      default: other_items.push_back(item);
    }
  }
  User().AddUserItemInfo(other_items);
  if (!answer.StChangedCardInfo()) return;
  ApplyLevelUp(*answer.StChangedCardInfo());
  if (experience <= 0 && mastery_points <= 0) return;
  UI().SetCardLevelUpUI(answer.StChangedCardInfo()->Index(), experience, answer.NUserLevel(), mastery_points);
  if (const auto popup = UI().cardInfoPopup.As<NewCardInfoPopup>()) popup->SetVideoPause(true);
}

// Puts an emoticon into the slot that the server names. The first slot has the number 1. The number 0 means that the
// player doesn't use the emoticon.
void ApplyEmoticonSlot(const EmoticonInfo& record) {
  const auto emoticon = User().GetEmoticonDataInfo(record.NID());
  if (!emoticon) return;
  emoticon->IsHaved = true;
  emoticon->IsUsed = record.NSlot() > 0 && record.NSlot() <= User().UsedEmoticonList.size();
  if (!emoticon->IsUsed) return;
  const size_t index = record.NSlot() - 1u;
  User().UsedEmoticonList[index] = emoticon;
  if (DeckEditor() && index < DeckEditor()->UsedEmoticonList.size())
    LobbyDeckInfo::AnimatePlacedItem(*DeckEditor()->UsedEmoticonList[index]);
}

void OnRecvEmoticonSetUse(const S2C_User_Emoticon_SetUse& answer) {
  if (!unanswered_changes.empty()) unanswered_changes.erase(unanswered_changes.begin());
  if (unanswered_changes.empty()) Network().EndRequest<C2S_User_Emoticon_SetUse>();
  if (answer.NResult() == 0) {
    if (answer.StSourceInfo()) ApplyEmoticonSlot(*answer.StSourceInfo());
    if (answer.StTargetInfo()) ApplyEmoticonSlot(*answer.StTargetInfo());
  }
  if (DeckEditor()) DeckEditor()->UpdateLobbyEmoticon();
}

void OnRecvUserAvatarChange(const S2C_User_Avatar_Change& answer) {
  if (answer.NResult() != 0) return;
  User().UseAvatar(answer.NCardID());
  if (DeckEditor()) DeckEditor()->AvatarChange(answer.NCardID());
}

}  // namespace

void PacketHandler::AddCollectionHandlers() {
  AddAction(OnUserMasteryLevelUp, OnUserMasteryRefresh, OnUserCardUpdate, OnUserDeckUpdate, OnRecvCardUpgrade,
      OnRecvEmoticonSetUse, OnRecvUserAvatarChange);
}

}  // namespace NetworkVeltrane
