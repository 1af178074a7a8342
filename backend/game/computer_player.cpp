#include "backend/game/computer_player.h"

#include <algorithm>

#include "tables/card_tables.h"
#include "tables/character_tables.h"

namespace backend {
namespace {

// Ids in CARDCLASSDATA.
constexpr int FighterClass = 1, GuardianClass = 3, ArcherClass = 4, RogueClass = 5, MageClass = 6;

Shared<const TBL::CARDDATA> CardDataOf(const ZoneCard& card) { return TBL::CARDDATA_TABLE::FindById(card.id); }
std::pair<int, int> Strength(const ZoneCard& card) { return {card.grade, CardDataOf(card)->CardRating}; }

// The row in which a unit of the class should stand. Row 0 is the farthest from the enemy.
int BestRow(int card_class, bool is_coop) {
  if (is_coop) return card_class == FighterClass || card_class == GuardianClass ? 1 : 0;
  switch (card_class) {
    case GuardianClass: return 3;
    case FighterClass: return 2;
    case ArcherClass:
    case MageClass: return 1;
    default: return 0;
  }
}

}  // namespace

// Makes all moves of `player_` before a fight. In co-op, `player_` can also be a person who has given up, or has placed
// no units. In all other battles, `player_` is a computer opponent, which leaves out some moves if its level is low.
void ComputerPlayer::MakeMoves() {
  constexpr int MinLevelToCombineAll = 4, MinLevelToArrange = 13;
  const bool depends_on_level = player_.computer_id && !IsCoop(zone_.type);
  SpendSoul();
  if (depends_on_level && player_.level < MinLevelToCombineAll) {
    CombinePair();
    CombinePair();
  } else {
    CombineAndUpgrade();
  }
  FillBoard();
  if (!depends_on_level || player_.level >= MinLevelToArrange) ArrangeUnits();
  UseOtherCards();
  Discard();
}

// ---- what the computer sees ----

const ZoneSlot& ComputerPlayer::SlotAt(Place place) const {
  const auto index = static_cast<size_t>(place.index);
  return place.type == CardSlotType::Deck ? player_.hand[index] : zone_.board().cells[index];
}

List<Place> ComputerPlayer::CardsInHand(E_CARDTYPE type) const {
  List<Place> places;
  for (int i = 0; i < std::ssize(player_.hand); ++i)
    if (const Place place{CardSlotType::Deck, i}; IsOfType(SlotAt(place), type)) places.push_back(place);
  std::ranges::stable_sort(places, std::greater(), [this](Place place) { return Strength(SlotAt(place).card); });
  return places;
}

List<Place> ComputerPlayer::Units() const {
  List<Place> places;
  for (int cell = player_.first_cell; cell < player_.end_cell; ++cell)
    if (const Place place{CardSlotType::Battle, cell}; SlotAt(place).card.id) places.push_back(place);
  std::ranges::stable_sort(places, std::greater(), [this](Place place) { return Strength(SlotAt(place).card); });
  return places;
}

// The cells where monsters stand. If there are no monsters, the cells where the opponent's units stood at the start of
// the last fight.
List<int> ComputerPlayer::EnemyCells() const {
  List<int> cells;
  for (const ZoneUnit& monster : zone_.monsters()) cells.push_back(monster.cell);
  const ZonePlayer* const other = zone_.Other(player_);
  if (!cells.empty() || !other || zone_.last_board().cells.empty()) return cells;
  for (int cell = other->first_cell; cell < other->end_cell; ++cell)
    if (zone_.last_board().cells[cell].card.id) cells.push_back(cell);
  return cells;
}

// Whether the opponent had many rogues in the last fight. Rogues jump over the front row, and attack from behind.
bool ComputerPlayer::ExpectsAttackFromBehind() const {
  constexpr int ManyRogues = 3;
  return zone_.monsters().empty() && std::ranges::count_if(EnemyCells(), [this](int cell) {
    return CardDataOf(zone_.last_board().cells[cell].card)->CardClassType == RogueClass;
  }) >= ManyRogues;
}

// ---- soul points ----

// Whether the computer should spend soul points with BattleZone::Charge.
bool ComputerPlayer::WantsToChargeSoul() const {
  // In co-op, Charge gives soul points to the partner. The computer does this only if it can't buy cards itself because
  // its hand is full.
  if (IsCoop(zone_.type)) return player_.CountCardsInHand() == std::ssize(player_.hand);
  // In other battles, Charge buys a soul charge. If the computer wins a hard round (RoundRules::is_hard), each of its
  // soul charges increases the damage to the opponent. The computer buys a soul charge if
  //   - this round or the next one is hard,
  //   - the computer has enough units to win, and
  //   - it can still buy a card afterwards.
  constexpr int EnoughUnits = 3;
  if (std::ssize(Units()) < EnoughUnits || player_.soul_points < 2 * SoulPointsPerGaugeCell(zone_.type)) return false;
  return zone_.rules().is_hard || RulesOf(zone_.type, zone_.round() + 1).is_hard;
}

void ComputerPlayer::SpendSoul() {
  if (WantsToChargeSoul()) zone_.Charge(player_);
  while (zone_.BuyCard(player_)) {
  }
}

// ---- combining and upgrading cards ----

void ComputerPlayer::CombineAndUpgrade() {
  while (CombinePair()) {
  }
  UseUpgrades();
}

// Combines one pair of equal cards, or returns false if there is none. Combines two units on the board only if there is
// no other pair.
bool ComputerPlayer::CombinePair() {
  const List<Place> units = Units();
  List<Place> hand;
  for (int i = 0; i < std::ssize(player_.hand); ++i)
    if (player_.hand[i].card.id) hand.push_back({CardSlotType::Deck, i});
  const auto combine = [this](Place to, Place from) {
    return SlotAt(to).card.id == SlotAt(from).card.id && zone_.Combine(player_, to, from);
  };
  const auto combine_two_of = [&combine](const List<Place>& cards) {
    for (size_t to = 0; to < cards.size(); ++to)
      for (size_t from = to + 1; from < cards.size(); ++from)
        if (combine(cards[to], cards[from])) return true;
    return false;
  };
  for (const Place unit : units)
    for (const Place card : hand)
      if (combine(unit, card)) return true;
  return combine_two_of(hand) || combine_two_of(units);
}

void ComputerPlayer::UseUpgrades() {
  for (const Place support : CardsInHand(E_CARDTYPE::Support)) {
    if (!IsUpgrade(SlotAt(support).card)) continue;
    List<Place> characters = Units();
    for (const Place place : CardsInHand(E_CARDTYPE::Character)) characters.push_back(place);
    for (const Place character : characters)
      if (SlotAt(character).card.grade == SlotAt(support).card.grade && zone_.AddSupport(player_, character, support))
        break;
  }
}

// ---- the board ----

void ComputerPlayer::FillBoard() {
  for (const Place card : CardsInHand(E_CARDTYPE::Character)) {
    Place free{CardSlotType::Battle, player_.first_cell};
    while (free.index < player_.end_cell && SlotAt(free).card.id) ++free.index;
    if (free.index == player_.end_cell) return;
    if (zone_.Swap(player_, free, card)) continue;
    // Swap has refused the card because the player already has as many units as allowed. So the card replaces the worst
    // unit, if the card is stronger.
    const Place worst = Units().back();
    if (Strength(SlotAt(card).card) > Strength(SlotAt(worst).card)) zone_.Swap(player_, worst, card);
  }
}

// All cells of the player, beginning with the best row for the card.
List<int> ComputerPlayer::CellsFor(const ZoneCard& card) const {
  const bool is_coop = IsCoop(zone_.type), is_south = player_.location == BattleLocationType::South;
  const int columns = zone_.columns(), row_count = (player_.end_cell - player_.first_cell) / columns;
  int best_row = BestRow(CardDataOf(card)->CardClassType, is_coop);
  if (!is_coop && ExpectsAttackFromBehind()) best_row = row_count - 1 - best_row;  // swaps front and back
  List<int> cells;
  for (int i = 0; i < row_count; ++i) {
    const int row = (best_row + i) % row_count;
    const int first = is_south ? player_.first_cell + row * columns : player_.end_cell - (row + 1) * columns;
    for (const int column : ColumnsFromMiddle(columns)) cells.push_back(first + column);
  }
  return cells;
}

void ComputerPlayer::ArrangeUnits() {
  List<Place> units = Units();
  List<int> occupied;
  for (size_t i = 0; i < units.size(); ++i) {
    const List<int> cells = CellsFor(SlotAt(units[i]).card);
    const int cell =
        *std::ranges::find_if(cells, [&](int candidate) { return !std::ranges::count(occupied, candidate); });
    occupied.push_back(cell);
    const Place target{CardSlotType::Battle, cell};
    if (target == units[i]) continue;
    zone_.Swap(player_, target, units[i]);
    // If another unit was in the target cell, Swap has moved that unit to the cell units[i]. So the entry of that unit
    // in the rest of the list must change, too.
    std::ranges::replace(units.begin() + static_cast<std::ptrdiff_t>(i) + 1, units.end(), target, units[i]);
  }
}

// ---- other cards ----

void ComputerPlayer::UseOtherCards() {
  for (const Place card : CardsInHand(E_CARDTYPE::Util)) zone_.UseUtility(player_, card, player_.first_cell);
  for (const Place card : CardsInHand(E_CARDTYPE::Trap)) SetTrap(card);
  AddSupports();
}

void ComputerPlayer::SetTrap(Place from) {
  const bool affects_own_units = TBL::TRAPCOMMONDATA_TABLE::FindById(SlotAt(from).card.id)->TrapActiveType ==
                                 E_TRAPACTIVETYPE::CellCollisionSameTeam;
  List<int> cells = EnemyCells();
  if (affects_own_units) {
    cells.clear();
    for (const Place unit : Units()) cells.push_back(unit.index);
    // Tries the front units first. Cell numbers rise towards the front for South, and towards the back for North.
    std::ranges::sort(cells);
    if (player_.location == BattleLocationType::South) std::ranges::reverse(cells);
  }
  for (const int cell : cells)
    if (zone_.SetTrap(player_, from, cell)) return;
}

// Upgrades are left to UseUpgrades. All other support cards last for only one fight, so the computer saves them for
// hard rounds unless its hand is nearly full.
void ComputerPlayer::AddSupports() {
  constexpr int ManyCards = 7;
  for (const Place support : CardsInHand(E_CARDTYPE::Support)) {
    if (IsUpgrade(SlotAt(support).card) || (!zone_.rules().is_hard && player_.CountCardsInHand() <= ManyCards))
      continue;
    for (const Place unit : Units())
      if (zone_.AddSupport(player_, unit, support)) break;
  }
}

// If the hand is full, discards the worst card that can't be combined with another one in the hand.
void ComputerPlayer::Discard() {
  if (player_.CountCardsInHand() < std::ssize(player_.hand)) return;
  List<Place> cards;
  for (int i = 0; i < std::ssize(player_.hand); ++i) cards.push_back({CardSlotType::Deck, i});
  std::ranges::stable_sort(cards, {}, [this](Place place) { return Strength(SlotAt(place).card); });
  for (const Place card : cards) {
    const auto is_same = [&](const ZoneSlot& slot) {
      return slot.card.id == SlotAt(card).card.id && slot.card.grade == SlotAt(card).card.grade;
    };
    if (std::ranges::count_if(player_.hand, is_same) == 1 && zone_.Delete(player_, card)) return;
  }
}

}  // namespace backend
