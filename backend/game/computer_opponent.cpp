#include "backend/game/computer_opponent.h"

#include <algorithm>

#include "tables/card_tables.h"
#include "tables/character_tables.h"

namespace backend {
namespace {

Shared<const TBL::CARDDATA> RowOf(const ZoneCard& card) { return TBL::CARDDATA_TABLE::FindById(card.id); }
std::pair<int, int> Strength(const ZoneCard& card) { return {card.grade, RowOf(card)->CardRating}; }

}  // namespace

// Challengers play better at higher levels: the lowest ones combine only two pairs of cards in a round, and the next
// ones don't arrange their units by class yet. A computer that replaces a player, or is a partner, does everything.
void ComputerOpponent::Move() {
  constexpr int CombinesAllFrom = 4, ArrangesFrom = 13;  // lowest levels that do so
  const bool depends_on_level = player_.ai && !IsCoop(zone_.type);
  SpendSoul();
  if (depends_on_level && player_.level < CombinesAllFrom) {
    CombinePair();
    CombinePair();
  } else
    CombineAll();
  FillBoard();
  if (!depends_on_level || player_.level >= ArrangesFrom) ArrangeUnits();
  UseOtherCards();
  Discard();
}

// ---- what the computer sees ----

const ZoneSlot& ComputerOpponent::At(Place place) const {
  const auto index = static_cast<size_t>(place.index);
  return place.type == CardSlotType::Deck ? player_.hand[index] : zone_.board().cells[index];
}

List<Place> ComputerOpponent::Hand(E_CARDTYPE type) const {
  List<Place> places;
  for (int i = 0; i < std::ssize(player_.hand); ++i)
    if (const Place place{CardSlotType::Deck, i}; IsOfType(At(place), type)) places.push_back(place);
  std::ranges::stable_sort(places, std::greater(), [this](Place place) { return Strength(At(place).card); });
  return places;
}

List<Place> ComputerOpponent::Units() const {
  List<Place> places;
  for (int cell = player_.first_cell; cell < player_.end_cell; ++cell)
    if (const Place place{CardSlotType::Battle, cell}; At(place).card.id) places.push_back(place);
  std::ranges::stable_sort(places, std::greater(), [this](Place place) { return Strength(At(place).card); });
  return places;
}

// The cells where monsters stand, or where the opponent's units stood at the start of the last fight.
List<int> ComputerOpponent::EnemyCells() const {
  List<int> cells;
  for (const ZoneUnit& monster : zone_.monsters()) cells.push_back(monster.cell);
  const ZonePlayer* const other = zone_.Other(player_);
  if (!cells.empty() || !other || zone_.last_board().cells.empty()) return cells;
  for (int cell = other->first_cell; cell < other->end_cell; ++cell)
    if (zone_.last_board().cells[cell].card.id) cells.push_back(cell);
  return cells;
}

// Rogues jump over the front row, and attack from behind.
bool ComputerOpponent::IsAttackedFromBehind() const {
  constexpr int Rogue = 5, Many = 3;
  return zone_.monsters().empty() && std::ranges::count_if(EnemyCells(), [this](int cell) {
    return RowOf(zone_.last_board().cells[cell].card)->CardClassType == Rogue;
  }) >= Many;
}

// ---- soul points ----

void ComputerOpponent::SpendSoul() {
  const int cell_size = SoulCellSize(zone_.type);
  const auto nears_hard_round = [this] { return zone_.rules().hard || RulesOf(zone_.type, zone_.round() + 1).hard; };
  constexpr int EnoughUnits = 3;
  if (IsCoop(zone_.type) ? player_.CardsInHand() == std::ssize(player_.hand)  // hand is full: help the partner
                         : std::ssize(Units()) >= EnoughUnits && player_.soul >= 2 * cell_size && nears_hard_round())
    zone_.Charge(player_);
  while (zone_.BuyCard(player_)) {
  }
}

// ---- stronger cards ----

void ComputerOpponent::CombineAll() {
  while (CombinePair()) {
  }
  UseUpgrades();
}

// Combines two equal cards, if there are any. Combines two units on the board only if nothing else can be combined.
bool ComputerOpponent::CombinePair() {
  List<Place> places = Units();
  const size_t units = places.size();
  for (int i = 0; i < std::ssize(player_.hand); ++i)
    if (player_.hand[i].card.id) places.push_back({CardSlotType::Deck, i});
  for (size_t to = 0; to < places.size(); ++to)
    for (size_t from = std::max(to + 1, units); from < places.size(); ++from)
      if (At(places[to]).card.id == At(places[from]).card.id && zone_.Combine(player_, places[to], places[from]))
        return true;
  for (size_t to = 0; to < units; ++to)
    for (size_t from = to + 1; from < units; ++from)
      if (At(places[to]).card.id == At(places[from]).card.id && zone_.Combine(player_, places[to], places[from]))
        return true;
  return false;
}

void ComputerOpponent::UseUpgrades() {
  for (const Place support : Hand(E_CARDTYPE::Support)) {
    if (!IsUpgrade(At(support).card)) continue;
    List<Place> characters = Units();
    for (const Place place : Hand(E_CARDTYPE::Character)) characters.push_back(place);
    for (const Place character : characters)
      if (At(character).card.grade == At(support).card.grade && zone_.AddSupport(player_, character, support)) break;
  }
}

// ---- the board ----

void ComputerOpponent::FillBoard() {
  for (const Place card : Hand(E_CARDTYPE::Character)) {
    const auto taken = [this](int cell) { return At({CardSlotType::Battle, cell}).card.id != 0; };
    for (int cell = player_.first_cell; cell < player_.end_cell; ++cell)
      if (!taken(cell)) {
        if (zone_.Swap(player_, {CardSlotType::Battle, cell}, card)) break;
        const Place worst = Units().back();  // the board is full
        if (Strength(At(card).card) > Strength(At(worst).card)) zone_.Swap(player_, worst, card);
        break;
      }
  }
}

// All cells of the player, the best for the card's class first: guardians stand in front, then fighters, then archers
// and mages, and all others in the last row. The order of the rows is reversed if the enemy attacks from behind.
List<int> ComputerOpponent::CellsFor(const ZoneCard& card) const {
  const int card_class = RowOf(card)->CardClassType, columns = zone_.columns();
  const bool shallow = IsCoop(zone_.type), south = player_.location == BattleLocationType::South;
  const int depth = (player_.end_cell - player_.first_cell) / columns;
  const int best_row = shallow                              ? (card_class == 1 || card_class == 3 ? 2 : 1)
                       : card_class == 3                    ? 4
                       : card_class == 1                    ? 3
                       : card_class == 4 || card_class == 6 ? 2
                                                            : 1;
  const bool reversed = !shallow && IsAttackedFromBehind();
  List<int> cells;
  for (int i = 0; i < depth; ++i) {
    const int row = ((reversed ? depth - best_row : best_row - 1) + i) % depth;
    const int first = south ? player_.first_cell + row * columns : player_.end_cell - (row + 1) * columns;
    for (const int column : ColumnsFromMiddle(columns)) cells.push_back(first + column);
  }
  return cells;
}

void ComputerOpponent::ArrangeUnits() {
  List<Place> units = Units();
  List<int> taken;
  for (size_t i = 0; i < units.size(); ++i) {
    const List<int> cells = CellsFor(At(units[i]).card);
    const int cell = *std::ranges::find_if(cells, [&](int candidate) { return !std::ranges::count(taken, candidate); });
    taken.push_back(cell);
    const Place target{CardSlotType::Battle, cell};
    if (target == units[i]) continue;
    zone_.Swap(player_, target, units[i]);
    std::ranges::replace(units.begin() + static_cast<std::ptrdiff_t>(i) + 1, units.end(), target, units[i]);
  }
}

// ---- other cards ----

void ComputerOpponent::UseOtherCards() {
  for (const Place card : Hand(E_CARDTYPE::Util)) zone_.UseUtility(player_, card, player_.first_cell);
  for (const Place card : Hand(E_CARDTYPE::Trap)) SetTrap(card);
  AddSupports();
}

void ComputerOpponent::SetTrap(Place from) {
  const bool affects_own_units =
      TBL::TRAPCOMMONDATA_TABLE::FindById(At(from).card.id)->TrapActiveType == E_TRAPACTIVETYPE::CellCollisionSameTeam;
  List<int> cells = EnemyCells();
  if (affects_own_units) {
    cells.clear();
    for (const Place unit : Units()) cells.push_back(unit.index);
    std::ranges::sort(cells);  // the unit in front first, which is the farthest from the player's own edge
    if (player_.location == BattleLocationType::South) std::ranges::reverse(cells);
  }
  for (const int cell : cells)
    if (zone_.SetTrap(player_, from, cell)) return;
}

// Supports last for one fight, so the computer keeps them for hard rounds unless its hand is nearly full.
void ComputerOpponent::AddSupports() {
  constexpr int Many = 7;
  for (const Place support : Hand(E_CARDTYPE::Support)) {
    if (IsUpgrade(At(support).card) || (!zone_.rules().hard && player_.CardsInHand() <= Many)) continue;
    for (const Place unit : Units())
      if (zone_.AddSupport(player_, unit, support)) break;
  }
}

// If the hand is full, discards the worst card that can't be combined with another one in the hand.
void ComputerOpponent::Discard() {
  if (player_.CardsInHand() < std::ssize(player_.hand)) return;
  List<Place> cards;
  for (int i = 0; i < std::ssize(player_.hand); ++i) cards.push_back({CardSlotType::Deck, i});
  std::ranges::stable_sort(cards, {}, [this](Place place) { return Strength(At(place).card); });
  for (const Place card : cards) {
    const auto is_same = [&](const ZoneSlot& slot) {
      return slot.card.id == At(card).card.id && slot.card.grade == At(card).card.grade;
    };
    if (std::ranges::count_if(player_.hand, is_same) == 1 && zone_.Delete(player_, card)) return;
  }
}

}  // namespace backend
