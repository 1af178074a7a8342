#include "backend/game/zone_board.h"

#include <algorithm>

#include "backend/game/game_data.h"
#include "tables/card_tables.h"

namespace backend {
namespace {

bool HasMaxGrade(const ZoneCard& card) { return card.grade >= GameConstant("MAX_CARD_GRADE")->IntValue; }

// Gives a character a support card. If the character has the same card with a lower grade, that card is removed.
// Returns false if the character already has the card with this grade or a higher one.
bool AddOrReplace(List<ZoneCard>& supports, const ZoneCard& support) {
  const auto same = std::ranges::find(supports, support.id, &ZoneCard::id);
  if (same == supports.end()) {
    supports.push_back(support);
    return true;
  }
  if (same->grade >= support.grade) return false;
  *same = support;
  return true;
}

}  // namespace

bool IsOfType(const ZoneSlot& slot, E_CARDTYPE type) {
  return slot.card.id && TBL::CARDDATA_TABLE::FindById(slot.card.id)->CardType == type;
}
bool IsCharacter(const ZoneSlot& slot) { return IsOfType(slot, E_CARDTYPE::Character); }
bool IsUpgrade(const ZoneCard& card) {
  return card.id && TBL::CARDDATA_TABLE::FindById(card.id)->SupportType == E_SUPPORTTYPE::CharacterUpgrade;
}

ZoneSlot* ZoneBoard::Find(ZonePlayer& player, Place place) {
  const auto index = static_cast<size_t>(place.index);
  if (place.type == CardSlotType::Deck && index < player.hand.size()) return &player.hand[index];
  const bool is_own = place.index >= player.first_cell && place.index < player.end_cell;
  return place.type == CardSlotType::Battle && is_own ? &cells[index] : nullptr;
}

ZoneBoard::Result ZoneBoard::CheckPlaces(ZonePlayer& player, std::initializer_list<Place> places) {
  for (const Place place : places) {
    if (!Find(player, place)) return Result::CARDEDIT_WRONG_SLOTTYPE;
    if (place.type == CardSlotType::Battle && !accepts_moves) return Result::CARDEDIT_BATTLESLOT_IN_PLAY;
  }
  const bool is_same_place = places.size() == 2 && places.begin()[0] == places.begin()[1];
  return is_same_place ? Result::CARDEDIT_SAMECARD_REQUEST : Result::NONE;
}

ZoneBoard::Result ZoneBoard::Swap(ZonePlayer& player, Place to, Place from) {
  if (const Result wrong = CheckPlaces(player, {to, from}); wrong != Result::NONE) return wrong;
  if (to.type == CardSlotType::Deck && from.type == CardSlotType::Deck) return Result::CARDEDIT_WRONG_SLOTTYPE;
  ZoneSlot &target = *Find(player, to), &source = *Find(player, from);
  if (!IsCharacter(source) || (target.card.id && !IsCharacter(target))) return Result::CARDEDIT_SWAP_SUPPORT_BATTLESLOT;
  if (from.type == CardSlotType::Deck && !target.card.id && CountUnits(player) >= max_units)
    return Result::CARDEDIT_CHARACTER_MAX_COUNT;
  std::swap(target, source);
  return Result::NONE;
}

ZoneBoard::Result ZoneBoard::AddSupport(ZonePlayer& player, Place to, Place from) {
  if (const Result wrong = CheckPlaces(player, {to, from}); wrong != Result::NONE) return wrong;
  ZoneSlot &target = *Find(player, to), &source = *Find(player, from);
  if (!IsCharacter(target) || !IsOfType(source, E_CARDTYPE::Support)) return Result::CARDEDIT_ADDSUPPORT_FAIL;
  if (IsUpgrade(source.card)) {
    if (source.card.grade != target.card.grade) return Result::CARDEDIT_ADDUTILSUPPORT_DIFFGRADE;
    if (HasMaxGrade(target.card)) return Result::CARDEDIT_FAIL_MAX_GRADE;
    // The higher grade is permanent. The card also gives buffs for the next fight, so it is added to the supports,
    // which last for only one fight.
    ++target.card.grade;
    AddOrReplace(target.supports, source.card);
  } else {
    if (to.type == CardSlotType::Deck) return Result::CARDEDIT_ADDSUPPORT_DECKCHARACTER;
    if (!AddOrReplace(target.supports, source.card)) return Result::CARDEDIT_ADDSUPPORT_FAIL;
  }
  source = {};
  return Result::NONE;
}

ZoneBoard::Result ZoneBoard::Combine(ZonePlayer& player, Place to, Place from) {
  if (const Result wrong = CheckPlaces(player, {to, from}); wrong != Result::NONE) return wrong;
  ZoneSlot &target = *Find(player, to), &source = *Find(player, from);
  if (!source.card.id || source.card.id != target.card.id || source.card.grade != target.card.grade)
    return Result::CARDEDIT_COMBINE_NOT_SAMECARD;
  if (HasMaxGrade(target.card)) return Result::CARDEDIT_FAIL_MAX_GRADE;
  ++target.card.grade;
  for (const ZoneCard& support : source.supports) AddOrReplace(target.supports, support);
  source = {};
  return Result::NONE;
}

ZoneBoard::Result ZoneBoard::Delete(ZonePlayer& player, Place place) {
  if (const Result wrong = CheckPlaces(player, {place}); wrong != Result::NONE) return wrong;
  ZoneSlot& slot = *Find(player, place);
  const auto characters = CountUnits(player) + std::ranges::count_if(player.hand, IsCharacter);
  if (!slot.card.id || (IsCharacter(slot) && characters == 1)) return Result::CARDEDIT_DELETE_FAIL;
  slot = {};
  return Result::NONE;
}

ZoneBoard::Result ZoneBoard::SetTrap(ZonePlayer& player, Place from, ZoneTrap trap) {
  if (!accepts_moves) return Result::CARDEDIT_BATTLESLOT_IN_PLAY;
  ZoneSlot* const slot = Find(player, from);
  if (!slot || !IsOfType(*slot, E_CARDTYPE::Trap)) return Result::TRAP_PLACEMENT_WRONG_TRAPCARDINFO;
  if (!IsCell(trap.cell) || std::ranges::count(player.traps, trap.cell, &ZoneTrap::cell))
    return Result::TRAP_PLACEMENT_WRONG_POSITION;
  trap.card = std::exchange(*slot, {}).card;
  player.traps.push_back(trap);
  return Result::NONE;
}

ZoneBoard::Result ZoneBoard::RemoveUtilityCard(ZonePlayer& player, Place from, int target_cell) {
  if (!accepts_moves) return Result::CARDEDIT_BATTLESLOT_IN_PLAY;
  ZoneSlot* const slot = Find(player, from);
  if (!slot || !IsOfType(*slot, E_CARDTYPE::Util)) return Result::UTIL_PLACEMENT_WRONG_UTILCARDINFO;
  if (!IsCell(target_cell)) return Result::UTIL_PLACEMENT_WRONG_POSITION;
  *slot = {};
  return Result::NONE;
}

ZoneSlot ZoneBoard::VisibleSlot(ZonePlayer& player, Place place) {
  if (const ZoneSlot* const slot = Find(player, place)) return *slot;
  const bool is_visible = is_visible_to_all && place.type == CardSlotType::Battle && IsCell(place.index);
  return is_visible ? cells[place.index] : ZoneSlot{};
}

int ZoneBoard::CountUnits(const ZonePlayer& player) const {
  int count = 0;
  for (int cell = player.first_cell; cell < player.end_cell; ++cell) count += cells[cell].card.id > 0;
  return count;
}

}  // namespace backend
