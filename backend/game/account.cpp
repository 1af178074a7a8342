#include "backend/game/account.h"

#include <algorithm>

#include "engine/amount.h"

namespace backend {

int Account::Count(int item) const {
  const auto found = std::ranges::find(items, item, &Item::id);
  return found == items.end() ? 0 : found->count;
}

void Account::Add(int item, int count) {
  const auto found = std::ranges::find(items, item, &Item::id);
  if (found == items.end())
    items.push_back({item, count});
  else
    found->count = ClampedSum(found->count, count);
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
