#include "tests/journeys/books.h"

#include <fmt/format.h>

#include "account/avatar_data_info.h"
#include "account/card_data_info.h"
#include "account/card_pack_info.h"
#include "account/emoticon_data_info.h"
#include "account/user_info_manager.h"
#include "backend/game/account.h"

namespace tests {

std::set<std::string> Differences(const backend::Account& account) {
  std::set<std::string> differences;
  const auto compare = [&](const std::string& what, auto shown, auto kept) {
    if (!std::cmp_equal(shown, kept))
      differences.insert(fmt::format("the player sees {} of {}, and has {}", shown, what, kept));
  };
  const std::pair<UserItemType, int> amounts[] = {{UserItemType::Gold, User().m_iGold},
      {UserItemType::Cash, User().m_iJewel}, {UserItemType::ChargedCash, User().m_iChargedJewel},
      {UserItemType::QuestPoint, User().m_iQuestPoint}, {UserItemType::RoyalPassPoint, User().m_iRoyalPass},
      {UserItemType::Trophy, User().m_iTrophy}, {UserItemType::SeasonPassTier, User().m_curSeasonPassTier},
      {UserItemType::SeasonPassGoldPoint, User().m_curSeasonPassGoldPoint},
      {UserItemType::SeasonPassGold, User().m_curSeasonPassReceiveGold}};
  for (const auto& [type, shown] : amounts) {
    const int item = static_cast<int>(type);
    compare(fmt::format("item {}", item), shown, account.Count(item));
  }
  compare("classes", User().m_iClass, account.player_class);
  compare("levels", User().m_level, account.level);
  for (const auto& [id, card] : User().CardDataDic) {
    const auto found = std::ranges::find(account.cards, id, &backend::Card::id);
    const backend::Card kept = found == account.cards.end() ? backend::Card{id, card->Level, 0} : *found;
    compare(fmt::format("card {}", id), card->CardCount, kept.count);
    compare(fmt::format("the levels of card {}", id), card->Level, kept.level);
  }
  for (const auto& [id, one] : User().EmoticonDataDic)
    compare(fmt::format("emoticon {}", id), int{one->IsHaved},
        std::ranges::count(account.emoticons, id, &backend::Emoticon::id));
  for (const auto& [id, one] : User().AvatarInfoDic)
    compare(fmt::format("avatar {}", id), int{one->IsHaved}, std::ranges::count(account.avatars, id));
  for (const backend::Ticket& ticket : account.tickets)
    compare(fmt::format("ticket {}", ticket.id), User().GetUserTicketItemCount(UserItemType{ticket.id}), ticket.count);
  for (size_t slot = 0; slot < account.packs.size(); ++slot)
    compare(fmt::format("the pack in slot {}", slot), User().CardPackInfoList[slot]->Id, account.packs[slot].id);
  for (size_t slot = 0; slot < account.quests.slots.size(); ++slot)
    if (const auto quest = User().GetQuestInfoData(static_cast<int>(slot)))
      compare(fmt::format("quest {}", slot), quest->QuestCompleteCount, account.quests.slots[slot].count);
  return differences;
}

}  // namespace tests
