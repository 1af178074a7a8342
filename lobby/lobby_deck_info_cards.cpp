// The deck editor's first tab: the six decks and all cards.
#include "account/card_data_info.h"
#include "account/user_info_manager.h"
#include "core/coroutine_ex.h"
#include "core/prefab_const_data.h"
#include "engine/format.h"
#include "lobby/collection_packets.h"
#include "lobby/deck_name_change_popup.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/new_card_info_popup.h"
#include "lobby/panel_holder.h"
#include "shop/send_shop_buy_game_money_popup.h"
#include "tables/text_tables.h"
#include "ui/system_popup.h"
#include "ui/ui_manager.h"

static constexpr size_t SeasonPassDeck = 5;  // index of the deck that only owners of the season pass can use

void LobbyDeckInfo::CreateLobbyCard() {
  const auto create_card = [this](SceneObject& parent) {
    const Ref<LobbyCard> card = PrefabConstData::Make("LobbyCard", parent)->Get<LobbyCard>();
    for (const Ref<Button>& button : {card->button, card->GaugeButton})
      button->Clicked.Add({this, [this, card] { OnClickCard(card); }});
    return card;
  };
  for (const auto& [id, data] : User().CardDataDic) {
    const Ref<LobbyCard> card = create_card(*HaveCardList);
    card->SetCard(data);
    LobbyCardDic[id] = card;
  }
  for (const Ref<SceneObject>& slot : DeckCardTransforms) {
    const Ref<LobbyCard> card = create_card(*slot);
    card->IsDeck = true;
    card->Cover->SetObjectActive(false);
    card->UseDeckCard->SetActive(false);
    const Ref<TweenRotation> wobble = card->object().GetInChildren<TweenRotation>();
    if (DeckCardList.size() % 2 == 0) wobble->delay = 0;  // so that neighbouring slots don't wobble in the same rhythm
    DeckCardTransformTweens.push_back(wobble);
    DeckCardList.push_back(card);
  }
}

// ---- the six decks ----

void LobbyDeckInfo::InitializeToggleUI() {
  for (const Ref<Toggle>& toggle : DeckListToggle) RefreshToggleTextColor(toggle);
  UpdateToggle();
}

void LobbyDeckInfo::RefreshToggleTextColor(Ref<Toggle> toggle) {
  static constexpr Color On{1, 1, 1, 1}, Off{0xBF / 255.f, 0xCA / 255.f, 0xDC / 255.f, 1};
  if (const Ref<Label> text = toggle->object().GetInChildren<Label>()) text->color = toggle->on() ? On : Off;
}

void LobbyDeckInfo::UpdateToggle() {
  if (DeckListToggle.size() <= SeasonPassDeck) return;
  const Ref<Toggle>& toggle = DeckListToggle[SeasonPassDeck];
  const Ref<SceneObject> lock = toggle->object().Find("Lock");
  if (!lock) return;
  const bool has_pass = User().m_bSeasonPass;
  lock->SetActive(!has_pass);
  toggle->interactable = has_pass;
}

void LobbyDeckInfo::ClickToggle(int deck) {
  if (deck < 0 || deck >= static_cast<int>(DeckListToggle.size()) || CurrentToggle == -1) return;
  const Ref<Toggle>& toggle = DeckListToggle[deck];
  RefreshToggleTextColor(toggle);
  // When the player chooses another deck, this function is also called for the toggle of the previous deck, which is
  // switched off. That call is ignored.
  if (deck == CurrentToggle || !toggle->on()) return;
  ReleaseCard();  // in case the player was putting a card into the previous deck
  User().CurDeckCardIndex = deck;
  CurrentToggle = deck;
  SetLobbyCardPosition();
  NetworkVeltrane::SendUserDeckChange(deck);
}

void LobbyDeckInfo::OnClickDeckToggleLock() {
  SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(
      UserItemType::SeasonPassTicket, /*mentions_shortage=*/true, nullptr);
}

void LobbyDeckInfo::RefreshCardDeckName() { DeckNameText->text = User().GetCurDeckName(); }
void LobbyDeckInfo::OnClickDeckNameChange() { UI().ShowDeckNameChangePopup(DeckType::Card); }

void LobbyDeckInfo::ClickDeck() {
  ResetReleaseCard();
  ResetRelaseEmoticon();
  ResetRelaseAvatar();
  ShowTab(CardTab);
  UpdateLobbyCard();
}

void LobbyDeckInfo::OnClickMastery() {
  UI().UIChange(nullptr, {&UI(), [] { UI().SetMasteryUI(); }}, nullptr);
}

void LobbyDeckInfo::SetMasteryIcon() {
  const int points = User().GetUserMasteryRedDotCount();
  MasteryIcon->SetActive(points > 0);
  if (points > 0) MasteryPoint->text = engine::ToText(points);
}

// ---- the collection ----

namespace {

struct SortOrder {
  int CardDataInfo::* first_key;
  bool descending;  // applies to first_key; the order by second_key is always ascending
  int CardDataInfo::* second_key;
  const char* label;  // key in the string table
};

SortOrder GetSortOrder(DeckCardSort sort) {
  using Card = CardDataInfo;
  switch (sort) {
    case DeckCardSort::CardGradeDessending: return {&Card::CardRating, true, &Card::Level, "Button_Sorting01"};
    case DeckCardSort::CardLevelDessending: return {&Card::Level, true, &Card::CardRating, "Button_Sorting02"};
    case DeckCardSort::CardLevelAsending: return {&Card::Level, false, &Card::CardRating, "Button_Sorting02"};
    case DeckCardSort::CardClassDessending: return {&Card::CardClassType, true, &Card::CardRating, "Button_Sorting03"};
    case DeckCardSort::CardClassAsending: return {&Card::CardClassType, false, &Card::CardRating, "Button_Sorting03"};
    default: return {&Card::CardRating, false, &Card::Level, "Button_Sorting01"};
  }
}

}  // namespace

void LobbyDeckInfo::OnClickSort() {
  sortOrder = sortOrder == DeckCardSort::CardClassAsending ? DeckCardSort::CardGradeDessending
                                                           : DeckCardSort(static_cast<int>(sortOrder) + 1);
  SetLobbyCardPosition();
}

void LobbyDeckInfo::SetLobbyCardPosition() {
  ShowCollection();
  ShowDeck();
  RefreshCardDeckName();
}

void LobbyDeckInfo::ShowCollection() {
  const SortOrder order = GetSortOrder(sortOrder);
  AsendingArrow->SetObjectActive(!order.descending);
  DesendingArrow->SetObjectActive(order.descending);
  CardSortText->text = TBL::Text(order.label);

  List<Ref<LobbyCard>> cards;
  for (const auto& entry : LobbyCardDic) cards.push_back(entry.second);
  std::ranges::sort(cards, {}, [&](const Ref<LobbyCard>& card) {
    const CardDataInfo& data = *card->CardData;
    const int first_value = data.*order.first_key;
    return std::tuple(order.descending ? -first_value : first_value, data.*order.second_key, data.CardID);
  });
  for (const Ref<LobbyCard>& card : cards) {
    const bool owned = card->CardData->CardCount > 0;
    card->IsDeck = false;
    card->UseDeckCard->SetActive(false);
    card->Cover->SetObjectActive(!owned);
    card->IsNonHaveCard = !owned;
    MoveToList(*card, owned ? HaveCardList : NoneCardList);
  }
  NoneCardTitle->SetActive(!NoneCardList->children().empty());
  CardCount->text = CountText(User().UseCardCount(), User().CardDataDic.size());
}

// Fills the slots of the deck, and marks the cards of the collection that are in the deck.
void LobbyDeckInfo::ShowDeck() {
  const auto& deck = User().GetCurDeckCardList();
  for (size_t i = 0; i < std::min(deck.size(), DeckCardList.size()); ++i) {
    const auto entry = deck[i] ? LobbyCardDic.find(deck[i]->CardID) : LobbyCardDic.end();
    DeckCardList[i]->SetObjectActive(entry != LobbyCardDic.end());
    if (entry == LobbyCardDic.end()) continue;
    const Ref<LobbyCard>& card = entry->second;
    DeckCardList[i]->SetCard(card->CardData);
    card->IsDeck = true;
    card->Cover->SetObjectActive(true);
    card->UseDeckCard->SetActive(true);
  }
}

void LobbyDeckInfo::RefreshCard() {
  for (const auto& entry : LobbyCardDic) entry.second->RefreshCard();
  for (const Ref<LobbyCard>& card : DeckCardList) card->RefreshCard();
}

void LobbyDeckInfo::UpdateLobbyCard() {
  if (currentPage == CardTab) {
    RefreshCard();
    SetLobbyCardPosition();
  }
  RefreshDot(RedDotContentsType::DeckPage);
}

// ---- selecting a card ----

void LobbyDeckInfo::OnClickCard(Ref<LobbyCard> card) {
  if (card->IsDragging) {
    if (card->PossibleDrag) ReleaseCard();
  } else if (SwapAreaOBJ()) {  // the player is choosing the card to be replaced
    PointingDeckCard = card;
    ResetReleaseCard();
  } else {
    CurSelectCard = card;
    SelectCard(card->SelectObjPos);
  }
}

void LobbyDeckInfo::SelectCard(Ref<SceneObject> anchor) {
  static constexpr float ScrollDelay = 0.1f;  // seconds after the menu has opened
  CloseMenuButton();
  const LobbyCard& card = *CurSelectCard;
  // A card that the player doesn't own has a menu in the collection, but not in a slot of the deck. For such a card,
  // IsNonHaveCard is true in the collection, and false in a slot.
  const bool is_unowned_in_deck = card.CardData->CardCount == 0 && !card.IsNonHaveCard;
  if (is_unowned_in_deck) {
    SelectObj->SetActive(false);
    return;
  }
  PlaySelectSound();
  ClearNewFlag(card.CardData->NewCard);
  CurSelectCard->UpdateCardNewMark(false);
  OpenMenu(anchor, {InfoBtn});
  UseCardBtn->SetObjectActive(!card.IsDeck && !card.IsNonHaveCard);
  CoroutineEx::StartWaitThenCallback(*this, ScrollDelay, {this, [this] { SetScrollViewCardSelectContens(); }});
}

void LobbyDeckInfo::OnClickCardInfo() {
  // CurSelectCard may be a slot of the deck, which can get another card while the popup is open. So the popup refers to
  // the card's entry in the collection.
  const auto popup = NewCardInfoPopup::ShowCardInfoPopup(LobbyCardDic.at(CurSelectCard->CardData->CardID), nullptr);
  UI().cardInfoPopup = popup;
  // The popup is put into the lobby's canvas, so that the level-up page can lie in front of the popup.
  if (popup) popup->SetCanvas(*UI().LobbyUICanvas);
  ReleaseCard();
}

// ---- putting a card into the deck ----

// The cards of the deck wobble while the player puts another card into the deck.
static void SetWobbling(const List<Ref<TweenRotation>>& tweens, bool on) {
  for (const Ref<TweenRotation>& tween : tweens) {
    tween->SetEnabled(on);
    if (!on) tween->object().rotation = Vector3{};
  }
}

void LobbyDeckInfo::OnClickUseCard(Ref<LobbyCard> card) {
  if (card) CurSelectCard = card;
  if (!CurSelectCard) return;
  SwapArea->SetActive(true);
  SetWobbling(DeckCardTransformTweens, true);
  StartPlacing(*CurSelectCard);
}

// Ends the selection. If the player has also chosen the card to be replaced (PointingDeckCard), asks the server for the
// exchange.
void LobbyDeckInfo::ReleaseCard() {
  const engine::Finally done{{this, [this] {
    SwapArea->SetActive(false);
    SetWobbling(DeckCardTransformTweens, false);
    StopPlacing(CurSelectCard);
    CurSelectCard = PointingDeckCard = nullptr;
  }}};
  if (PointingDeckCard && CurSelectCard && PointingDeckCard != CurSelectCard)
    RequestCardExchange(*CurSelectCard->CardData, *PointingDeckCard->CardData);
}

// Asks the server to put `chosen` into the deck in place of `replaced`.
void LobbyDeckInfo::RequestCardExchange(const CardDataInfo& chosen, const CardDataInfo& replaced) const {
  const auto& deck = User().GetCurDeckCardList();
  const auto count_in_deck = [&](auto member, auto value) {
    return std::ranges::count_if(deck, [&](const auto& card) { return card && (*card).*member == value; });
  };
  // A deck must keep at least one character card. The client only checks this if the new card is a support card. If it
  // is a trap or util card, the server refuses the exchange.
  const bool replaces_last_character_with_support =
      count_in_deck(&CardDataInfo::CardType, E_CARDTYPE::Character) <= 1 &&
      replaced.CardType == E_CARDTYPE::Character && chosen.CardType == E_CARDTYPE::Support;
  if (replaces_last_character_with_support) {
    SystemPopup::ShowPopup(TBL::Text("Deck_Alert_LimitCharacterCard"));
    if (count_in_deck(&CardDataInfo::CardID, chosen.CardID) > 0)
      SystemPopup::ShowPopup(TBL::Text("Deck_Alert_SameCard"));
    return;
  }
  const auto slot =
      std::ranges::find_if(deck, [&](const auto& card) { return card && card->CardID == replaced.CardID; });
  if (slot != deck.end())
    NetworkVeltrane::UpdateUserDeck(CurrentToggle, static_cast<int>(slot - deck.begin()), chosen.CardID);
}

void LobbyDeckInfo::ResetReleaseCard() {
  ReleaseCard();
  SetLobbyCardPosition();
}

void LobbyDeckInfo::OnReleasePage() {
  // The player may be dragging a card or an emoticon over a slot. Without these two lines, the functions below would
  // put it into this slot.
  PointingDeckCard = nullptr;
  PointingEmoticon = nullptr;
  ResetReleaseCard();
  ResetRelaseEmoticon();
}
