// The part of BattleZone that handles what players do with their cards and soul points.
#include <algorithm>

#include "backend/game/battle_zone.h"
#include "backend/game/game_data.h"
#include "engine/random.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"

using namespace NetworkVeltrane;

namespace backend {

constexpr auto Accepted = SERVER_ERROR::NONE;

// ---- drawing ----

// Returns a random card of the deck. If `only_characters` is true, chooses only among characters, unless the deck has
// none.
static ZoneCard RandomCard(const ZonePlayer& player, bool only_characters) {
  List<ZoneCard> cards;
  for (const ZoneCard& card : player.deck)
    if (const auto row = TBL::CARDDATA_TABLE::FindById(card.id);
        row && (!only_characters || row->CardType == E_CARDTYPE::Character))
      cards.push_back(card);
  if (cards.empty()) return only_characters ? RandomCard(player, /*only_characters=*/false) : ZoneCard{};
  return cards[engine::Random::Range(0, static_cast<int>(cards.size()))];
}

static ZoneSlot* FindFreeSlot(ZonePlayer& player) {
  const auto free = std::ranges::find_if(player.hand, [](const ZoneSlot& slot) { return !slot.card.id; });
  return free == player.hand.end() ? nullptr : &*free;
}

std::vector<Record<RandomCardDeckInfo>> BattleZone::DrawCards(ZonePlayer& player) {
  constexpr int CardsPerRound = 3;
  constexpr int MaxExtraCardPercent = 300;
  constexpr int MaxShownLostCards = 5;  // if the hand is full, drawn cards are lost; the client shows some of them
  const bool is_first_round = round_ == 1;
  const int regular_cards = is_first_round ? CardsPerRound + 1 : CardsPerRound;
  // 150 percent stand for one extra card, and a second one with a probability of 50 percent.
  const int percent = std::min(player.extra_card_percent, MaxExtraCardPercent);
  const bool is_lucky = engine::Random::Range(0, 100) < percent % 100;
  const int extra_cards = percent / 100 + (is_lucky ? 1 : 0);
  std::vector<Record<RandomCardDeckInfo>> drawn;
  int lost_count = 0;
  for (int i = 0; i < regular_cards + extra_cards; ++i) {
    const bool must_be_character = is_first_round && i < CardsPerRound, is_extra = i >= regular_cards;
    const ZoneCard card = RandomCard(player, must_be_character);
    if (ZoneSlot* const slot = FindFreeSlot(player)) {
      slot->card = card;
      drawn.emplace_back(slot - player.hand.data(), ToRecord(card), is_extra);
    } else if (++lost_count <= MaxShownLostCards) {
      drawn.emplace_back(-1, ToRecord(card), is_extra);
    }
    if (IsUpgrade(card)) break;  // an upgrade card is so valuable that the player draws no more cards in this round
  }
  return drawn;
}

void BattleZone::UpdateCardCountsShownToOthers() {
  for (ZonePlayer& player : players) player.shown_card_count = player.CountCardsInHand();
}
int BattleZone::ShownCardCountOfOther(const ZonePlayer& player) {
  const ZonePlayer* const other = Other(player);
  return other ? other->shown_card_count : 0;
}

bool BattleZone::BuyCard(ZonePlayer& player) {
  const int price = SoulPointsPerGaugeCell(type);
  ZoneSlot* const slot = FindFreeSlot(player);
  if (player.soul_points < price || !slot) {
    const auto error =
        player.soul_points < price ? SERVER_ERROR::CARDEDIT_WRONG_USERINFO : SERVER_ERROR::CARDEDIT_DECK_FULL;
    Send<S2C_Battle_Zone_Card_Create>(player, static_cast<int>(error), 0, nullptr);
    return false;
  }
  slot->card = RandomCard(player, /*only_characters=*/false);
  Send<S2C_Battle_Zone_Card_Create>(player, 0, slot - player.hand.data(), ToRecord(slot->card));
  SetSoulPointsAndCharges(player, player.soul_points - price, player.charges);
  return true;
}

// ---- moving and combining ----

// Co-op partners see each other's cards on the board, but not in the hand. So only changes on the board are sent.
void BattleZone::SendChangesToPartner(ZonePlayer& player, std::initializer_list<Place> places) {
  std::vector<Record<BattleCardInfoEx>> changed;
  for (const Place place : places)
    if (place.type == CardSlotType::Battle)
      changed.emplace_back(place.index, ToRecord(board_.VisibleSlot(player, place)));
  const ZonePlayer* const other = Other(player);
  if (IsCoop(type) && other && !changed.empty())
    Send<S2C_Battle_Zone_Card_Changed>(*other, player.uaid, CardSlotType::Battle, changed);
}

// The answer always contains the current cards of both slots, even if the move was refused.
template <class Answer, class... More>
bool BattleZone::AnswerAndCountMove(
    SERVER_ERROR result, ZonePlayer& player, Place to, Place from, const More&... more) {
  Send<Answer>(player, static_cast<int>(result), to.type, to.index, ToRecord(board_.VisibleSlot(player, to)), from.type,
      from.index, ToRecord(board_.VisibleSlot(player, from)), more...);
  if (result != Accepted) return false;
  player.used_card_count += from.type == CardSlotType::Deck;  // cards in the hand have the type Deck
  SendChangesToPartner(player, {to, from});
  return true;
}

bool BattleZone::Swap(ZonePlayer& player, Place to, Place from) {
  return AnswerAndCountMove<S2C_Battle_Zone_Card_Swap>(board_.Swap(player, to, from), player, to, from);
}
bool BattleZone::AddSupport(ZonePlayer& player, Place to, Place from) {
  const int support = board_.VisibleSlot(player, from).card.id;
  const auto result = board_.AddSupport(player, to, from);
  return AnswerAndCountMove<S2C_Battle_Zone_Card_AddSupport>(
      result, player, to, from, result == Accepted ? support : 0);
}
bool BattleZone::Combine(ZonePlayer& player, Place to, Place from) {
  const bool is_accepted =
      AnswerAndCountMove<S2C_Battle_Zone_Card_Combine>(board_.Combine(player, to, from), player, to, from);
  player.deeds[Deed::CombineCards] += is_accepted;
  return is_accepted;
}

bool BattleZone::Delete(ZonePlayer& player, Place place) {
  const int grade = board_.VisibleSlot(player, place).card.grade;
  const auto result = board_.Delete(player, place);
  Send<S2C_Battle_Zone_Card_Delete>(
      player, static_cast<int>(result), place.type, place.index, ToRecord(board_.VisibleSlot(player, place)));
  if (result != Accepted) return false;
  player.used_card_count += place.type == CardSlotType::Deck;
  SendChangesToPartner(player, {place});
  const int points = rules_.soul_per_discarded_card + player.MasteryValueAsInt(E_MASTERYTYPE::SoulPointPerCard_Plus);
  SetSoulPointsAndCharges(player, player.soul_points + points * grade, player.charges);
  return true;
}

// ---- traps and utilities ----

bool BattleZone::SetTrap(ZonePlayer& player, Place from, int cell) {
  const ZoneCard card = board_.VisibleSlot(player, from).card;
  const auto result = board_.SetTrap(player, from, {last_trap_id_ + 1, card, cell});
  const bool is_accepted = result == Accepted;
  last_trap_id_ += is_accepted;
  player.used_card_count += is_accepted;
  const Packet answer = Build<S2C_Battle_Zone_Placement_BattleTrap>({.Result = static_cast<int>(result),
      .TrapID = is_accepted ? last_trap_id_ : 0,
      .TrapCardID = card.id,
      .TrapCardGrade = card.grade,
      .TrapCardLevel = card.level,
      .TrapPositionIndex = cell,
      .TrapCardSlotType = from.type,
      .TrapCardSlotIndex = from.index,
      .TrapCardInfo = ToRecord(board_.VisibleSlot(player, from))});
  Send(player, answer);
  return is_accepted;
}

bool BattleZone::UseUtility(ZonePlayer& player, Place from, int cell) {
  const ZoneCard card = board_.VisibleSlot(player, from).card;
  const auto result = board_.RemoveUtilityCard(player, from, cell);
  const Packet answer = Build<S2C_Battle_Zone_Placement_UtilCard>({.Result = static_cast<int>(result),
      .UtilCardID = card.id,
      .UtilCardGrade = card.grade,
      .UtilPositionIndex = cell,
      .UtilCardSlotType = from.type,
      .UtilCardSlotIndex = from.index,
      .UtilCardInfo = ToRecord(board_.VisibleSlot(player, from))});
  Send(player, answer);
  if (result != Accepted) return false;
  ++player.used_card_count;
  player.used_utilities.push_back(card);
  float value = TBL::UTILGRADEDATA_TABLE::FindById(TBL::GradeKey(card.id, card.grade))->ApplyValue;
  if (const auto level = TBL::UTILLEVELDATA_TABLE::FindById(TBL::LevelKey(card.id, card.level)))
    value += level->ApplyValue;
  switch (TBL::UTILCOMMONDATA_TABLE::FindById(card.id)->UtilType) {
    case E_UTILTYPE::DrawCardUP: player.extra_card_percent += static_cast<int>(value); break;
    case E_UTILTYPE::AddSoulPoint:
      SetSoulPointsAndCharges(player, player.soul_points + static_cast<int>(value), player.charges);
      break;
  }
  return true;
}

// ---- soul points ----

// The message also contains the old number of points, since clients add the difference to the number that they show.
void BattleZone::SetSoulPointsAndCharges(ZonePlayer& player, int points, int charges, int giver_uaid) {
  const int old_points =
      std::exchange(player.soul_points, std::clamp(points, 0, MaxSoulCells * SoulPointsPerGaugeCell(type)));
  player.charges = charges;
  SendToAll<S2C_Battle_Zone_Update_SoulPoint>({.UAID = player.uaid,
      .FinalSoulPoint = player.soul_points,
      .ChangeValue = old_points,
      .ChargedSoulPoint = charges,
      .UAIDFrom = giver_uaid});
}

bool BattleZone::Charge(ZonePlayer& player) {
  if (player.soul_points < SoulPointsPerGaugeCell(type) || !BuyChargeOrGivePoints(player)) return false;
  ++player.deeds[Deed::ChargeSoul];
  return true;
}

bool BattleZone::BuyChargeOrGivePoints(ZonePlayer& player) {
  if (!board_.accepts_moves || player.charges >= GameConstant("SoulCharging_Max")->IntValue) return false;
  SetSoulPointsAndCharges(player, player.soul_points - SoulPointsPerGaugeCell(type), player.charges + 1);
  return true;
}

// ---- requests ----

static Place TargetOf(const auto& request) { return {request.DestCardSlotType(), request.DestCardSlotIndex()}; }
static Place SourceOf(const auto& request) { return {request.SrcCardSlotType(), request.SrcCardSlotIndex()}; }

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Card_Swap& request) {
  Swap(player, TargetOf(request), SourceOf(request));
}
void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Card_AddSupport& request) {
  AddSupport(player, TargetOf(request), SourceOf(request));
}
void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Card_Combine& request) {
  Combine(player, TargetOf(request), SourceOf(request));
}
void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Card_Delete& request) {
  Delete(player, {request.DeleteCardSlotType(), request.DeleteCardSlotIndex()});
}
void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Placement_BattleTrap& request) {
  SetTrap(player, {request.TrapCardSlotType(), request.TrapCardSlotIndex()}, request.TrapPositionIndex());
}
void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Placement_UtilCard& request) {
  UseUtility(player, {request.UtilCardSlotType(), request.UtilCardSlotIndex()}, request.UtilPositionIndex());
}

void BattleZone::Handle(ZonePlayer& player, const C2S_Battle_Zone_Emoticon_Use& request) {
  if (!std::ranges::count(player.emoticons, request.NEmoticonID())) {
    Send<S2C_Battle_Zone_Emoticon_Use>(player, player.uaid, 0);
    return;
  }
  ++player.deeds[Deed::UseEmoticon];
  SendToAll<S2C_Battle_Zone_Emoticon_Use>(player.uaid, request.NEmoticonID());
}

}  // namespace backend
