#include "backend/game/account.h"

#include <algorithm>

#include "engine/amount.h"

namespace backend {

int& FindOrAddCount(List<Item>& counts, int id) {
  const auto found = std::ranges::find(counts, id, &Item::id);
  return (found == counts.end() ? counts.emplace_back(id, 0) : *found).count;
}
int FindCount(const List<Item>& counts, int id) {
  const auto found = std::ranges::find(counts, id, &Item::id);
  return found == counts.end() ? 0 : found->count;
}

int Account::Count(int item) const { return FindCount(items, item); }

void Account::Add(int item, int count) {
  int& owned = FindOrAddCount(items, item);
  owned = ClampedSum(owned, count);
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
