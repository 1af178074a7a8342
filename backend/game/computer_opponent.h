#pragma once
#include "backend/game/battle_zone.h"

namespace backend {

// Plays in place of a player. It makes only moves that a player could make, and uses only what a player could see.
class ComputerOpponent {
 public:
  ComputerOpponent(BattleZone& zone, ZonePlayer& player) : zone_(zone), player_(player) {}
  void Move();  // makes all moves of a round

 private:
  void SpendSoul();
  void CombineAll();
  bool CombinePair();
  void UseUpgrades();
  void FillBoard();
  void ArrangeUnits();
  void UseOtherCards();
  void SetTrap(Place from);
  void AddSupports();
  void Discard();

  List<Place> Hand(E_CARDTYPE type) const;  // slots with cards of this type, the best first
  List<Place> Units() const;                // cells with the player's own units, the best first
  List<int> CellsFor(const ZoneCard& card) const;
  List<int> EnemyCells() const;
  bool IsAttackedFromBehind() const;
  const ZoneSlot& At(Place place) const;

  BattleZone& zone_;
  ZonePlayer& player_;
};

}  // namespace backend
