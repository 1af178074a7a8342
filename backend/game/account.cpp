#include "backend/game/account.h"

#include <algorithm>

#include "engine/clamped_int.h"

namespace backend {

int FindNumber(const List<IdAndNumber>& entries, int id) {
  const auto found = std::ranges::find(entries, id, &IdAndNumber::id);
  return found == entries.end() ? 0 : found->number;
}
int& FindOrAddNumber(List<IdAndNumber>& entries, int id) {
  const auto found = std::ranges::find(entries, id, &IdAndNumber::id);
  return (found == entries.end() ? entries.emplace_back(id, 0) : *found).number;
}

int Account::Count(int item) const {
  const auto found = std::ranges::find(items, item, &Item::id);
  return found == items.end() ? 0 : found->count;
}

void Account::Add(int item, int count) {
  const auto found = std::ranges::find(items, item, &Item::id);
  Item& owned = found == items.end() ? items.emplace_back(item, 0) : *found;
  owned.count = ClampedSum(owned.count, count);
}

Card* Account::FindCard(int id) {
  const auto found = std::ranges::find(cards, id, &Card::id);
  return found == cards.end() ? nullptr : &*found;
}

int Account::LevelOf(int card) const {
  const auto found = std::ranges::find(cards, card, &Card::id);
  return found == cards.end() ? 0 : found->level;
}

}  // namespace backend
