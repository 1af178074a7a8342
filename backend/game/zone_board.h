#pragma once
#include "backend/game/zone_player.h"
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
  bool open = false;    // whether cards on the board can be moved; cards in hands can always be moved
  bool shared = false;  // players see each other's cards
  int max_units = 5;    // per player

  Result Swap(ZonePlayer& player, Place to, Place from);
  Result AddSupport(ZonePlayer& player, Place to, Place from);
  Result Combine(ZonePlayer& player, Place to, Place from);
  Result Delete(ZonePlayer& player, Place place);
  Result SetTrap(ZonePlayer& player, Place from, ZoneTrap trap);  // `trap` needs its id and cell
  Result TakeUtility(ZonePlayer& player, Place from, int cell);   // removes the card; the caller applies its effect

  // The content of the slot; an empty slot if the player may not see it.
  ZoneSlot VisibleSlot(ZonePlayer& player, Place place);
  int CountUnits(const ZonePlayer& player) const;

 private:
  ZoneSlot* Find(ZonePlayer& player, Place place);  // null if it isn't the player's own
  bool IsCell(int cell) const { return cell >= 0 && cell < std::ssize(cells); }
  Result Check(ZonePlayer& player, std::initializer_list<Place> places);  // whether cards can be moved between them
};

bool IsCharacter(const ZoneSlot& slot);
bool IsOfType(const ZoneSlot& slot, E_CARDTYPE type);
bool IsUpgrade(const ZoneCard& card);  // gives a character a star

}  // namespace backend
