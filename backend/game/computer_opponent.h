#pragma once
#include "backend/game/battle_zone.h"

namespace backend {

// Plays in place of a player. It makes only moves that players can make, and sees only what they can see.
class ComputerOpponent {
 public:
  ComputerOpponent(BattleZone& zone, ZonePlayer& player) : zone_(zone), player_(player) {}
  void Move();  // makes all moves of a round

 private:
  void SpendSoul();
  void Join();
  bool CombineOne();
  void UseUpgrades();
  void FillBoard();
  void Arrange();
  void UseOthers();
  void SetTrap(Place from);
  void AddSupports();
  void Discard();

  List<Place> Hand(E_CARDTYPE type) const;  // the best first
  List<Place> Units() const;                // the best first
  List<int> CellsFor(const ZoneCard& card) const;
  List<int> EnemyCells() const;
  bool IsAttackedFromBehind() const;
  const ZoneSlot& At(Place place) const;

  BattleZone& zone_;
  ZonePlayer& player_;
};

}  // namespace backend
