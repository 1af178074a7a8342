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

// The board of a battle, and what players may do with their cards. What is refused changes nothing.
class ZoneBoard {
 public:
  using Result = SERVER_ERROR;

  List<ZoneSlot> cells;
  bool open = false;    // while cards are placed; hands always are
  bool shared = false;  // players see each other's cards
  int most_units = 5;   // of a player

  Result Swap(ZonePlayer& player, Place to, Place from);
  Result AddSupport(ZonePlayer& player, Place to, Place from);
  Result Combine(ZonePlayer& player, Place to, Place from);
  Result Delete(ZonePlayer& player, Place place);
  Result SetTrap(ZonePlayer& player, Place from, ZoneTrap trap);  // that has its id and cell
  Result TakeUtility(ZonePlayer& player, Place from, int cell);

  // As the player may see it; an empty slot for a place that isn't his.
  ZoneSlot Look(ZonePlayer& player, Place place);
  int Units(const ZonePlayer& player) const;

 private:
  ZoneSlot* Find(ZonePlayer& player, Place place);  // null when it isn't his
  bool IsCell(int cell) const { return cell >= 0 && cell < std::ssize(cells); }
  Result Check(ZonePlayer& player, std::initializer_list<Place> places);
};

bool IsCharacter(const ZoneSlot& slot);
bool IsOfType(const ZoneSlot& slot, E_CARDTYPE type);
bool IsUpgrade(const ZoneCard& card);  // gives a character a star

}  // namespace backend
