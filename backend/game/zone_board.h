#pragma once
#include "backend/game/zone_player.h"
#include "protocol/rules.h"
#include "tables/card_tables.h"

namespace backend {

// A slot of the hand or a cell of the board.
struct Place {
  CardSlotType type{};
  int index = 0;
  bool operator==(const Place&) const = default;
};

// The board of a battle, and the moves that players can make with their cards. A refused move changes nothing.
class ZoneBoard {
 public:
  using Result = SERVER_ERROR;

  List<ZoneSlot> cells;
  bool accepts_moves = false;      // whether players may now change their cards on the board
  bool is_visible_to_all = false;  // whether players see each other's cards on the board
  int max_units = MaxUnitCount;    // per player

  Result Swap(ZonePlayer& player, Place to, Place from);
  Result AddSupport(ZonePlayer& player, Place to, Place from);
  Result Combine(ZonePlayer& player, Place to, Place from);
  Result Delete(ZonePlayer& player, Place place);
  // Turns the card in the place `from` into a trap on the board. Sets `trap.card` itself, so the caller needn't set it.
  Result SetTrap(ZonePlayer& player, Place from, ZoneTrap trap);
  // Removes a utility card that the player uses on `target_cell`. The caller must apply the card's effect.
  Result RemoveUtilityCard(ZonePlayer& player, Place from, int target_cell);

  // A copy of the slot or cell in this place. It is empty if the player may not see the cards there.
  ZoneSlot VisibleSlot(ZonePlayer& player, Place place);
  int CountUnits(const ZonePlayer& player) const;

 private:
  ZoneSlot* Find(ZonePlayer& player, Place place);  // null if the place doesn't belong to the player
  bool IsCell(int cell) const { return cell >= 0 && cell < std::ssize(cells); }
  // Returns NONE if the player may change the cards in these places now, or else the reason for refusing the move.
  Result CheckPlaces(ZonePlayer& player, std::initializer_list<Place> places);
};

bool IsCharacter(const ZoneSlot& slot);
bool IsOfType(const ZoneSlot& slot, E_CARDTYPE type);
bool IsUpgrade(const ZoneCard& card);  // whether the card is a support that raises a character's grade

}  // namespace backend
