#include "backend/game/account.h"

#include <algorithm>

#include "engine/clamped_int.h"

namespace backend {

int& FindOrAddValue(List<Item>& entries, int id) {
  const auto found = std::ranges::find(entries, id, &Item::id);
  return (found == entries.end() ? entries.emplace_back(id, 0) : *found).count;
}
int FindValue(const List<Item>& entries, int id) {
  const auto found = std::ranges::find(entries, id, &Item::id);
  return found == entries.end() ? 0 : found->count;
}

int Account::Count(int item) const { return FindValue(items, item); }

void Account::Add(int item, int count) {
  int& owned = FindOrAddValue(items, item);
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
