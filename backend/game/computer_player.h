#pragma once
#include "backend/game/battle_zone.h"

namespace backend {

// Makes the moves of a player whom the server controls. Follows the same rules as a person, and uses only information
// that a person would see.
class ComputerPlayer {
 public:
  ComputerPlayer(BattleZone& zone, ZonePlayer& player) : zone_(zone), player_(player) {}
  void MakeMoves();  // all moves of a round

 private:
  bool WantsToChargeSoul() const;
  void SpendSoul();
  void CombineAndUpgrade();
  bool CombinePair();
  void UseUpgrades();
  void FillBoard();
  void ArrangeUnits();
  void UseOtherCards();
  void SetTrap(Place from);
  void AddSupports();
  void Discard();

  List<Place> CardsInHand(E_CARDTYPE type) const;  // slots with cards of this type, the best card first
  List<Place> Units() const;                       // cells with the player's own units, the best unit first
  List<int> CellsFor(const ZoneCard& card) const;
  List<int> EnemyCells() const;
  bool ExpectsAttackFromBehind() const;
  const ZoneSlot& SlotAt(Place place) const;

  BattleZone& zone_;
  ZonePlayer& player_;
};

}  // namespace backend
