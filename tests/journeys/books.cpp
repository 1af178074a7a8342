#include "tests/journeys/books.h"

#include <fmt/format.h>

#include "account/avatar_data_info.h"
#include "account/card_data_info.h"
#include "account/card_pack_info.h"
#include "account/emoticon_data_info.h"
#include "account/mastery_info_data.h"
#include "account/season_pass_reward_info.h"
#include "account/sub_mission_info.h"
#include "account/user_info_manager.h"
#include "backend/game/account.h"

using backend::Account, fmt::format;

namespace {

void CompareGoods(const Account& account, const auto& compare) {
  const std::pair<UserItemType, int> amounts[] = {{UserItemType::Gold, User().m_iGold},
      {UserItemType::Cash, User().m_iJewel}, {UserItemType::ChargedCash, User().m_iChargedJewel},
      {UserItemType::QuestPoint, User().m_iQuestPoint}, {UserItemType::RoyalPassPoint, User().m_iRoyalPass},
      {UserItemType::Exp, User().m_iEXP}, {UserItemType::Trophy, User().m_iTrophy},
      {UserItemType::SeasonPassTier, User().m_curSeasonPassTier},
      {UserItemType::SeasonPassGoldPoint, User().m_curSeasonPassGoldPoint},
      {UserItemType::SeasonPassGold, User().m_curSeasonPassReceiveGold}};
  for (const auto& [type, shown] : amounts) {
    const int item = static_cast<int>(type);
    compare(format("item {}", item), shown, account.Count(item));
  }
  compare("classes", User().m_iClass, account.player_class);
  compare("levels", User().m_level, account.level);
  for (const auto& [id, card] : User().CardDataDic) {
    const auto found = std::ranges::find(account.cards, id, &backend::Card::id);
    const backend::Card kept = found == account.cards.end() ? backend::Card{id, card->Level, 0} : *found;
    compare(format("card {}", id), card->CardCount, kept.count);
    compare(format("the levels of card {}", id), card->Level, kept.level);
  }
  for (const auto& [id, one] : User().EmoticonDataDic)
    compare(format("emoticon {}", id), int{one->IsHaved},
        std::ranges::count(account.emoticons, id, &backend::Emoticon::id));
  for (const auto& [id, one] : User().AvatarInfoDic)
    compare(format("avatar {}", id), int{one->IsHaved}, std::ranges::count(account.avatars, id));
  for (const backend::Ticket& ticket : account.tickets)
    compare(format("ticket {}", ticket.id), User().GetUserTicketItemCount(UserItemType{ticket.id}), ticket.count);
  for (size_t slot = 0; slot < account.packs.size(); ++slot)
    compare(format("the pack in slot {}", slot), User().CardPackInfoList[slot]->Id, account.packs[slot].id);
  compare("mails", User().UserPostInfoList.size(), std::min<size_t>(account.mails.size(), 100));
}

void CompareChoices(const Account& account, const auto& compare) {
  compare("the deck's number", User().CurDeckCardIndex, account.deck);
  compare("the mastery set's number", User().CurMasteryIndex, account.mastery_deck);
  compare("the avatar", User().CurAvatarID, account.avatar);
  compare("the favourite card", User().PreferCardID, account.favourite);
  for (size_t deck = 0; deck < account.decks.size(); ++deck) {
    compare(format("the name of deck {}", deck), User().UserDeckNameList[deck], account.decks[deck].name);
    for (size_t place = 0; place < account.decks[deck].cards.size(); ++place) {
      const auto& shown = User().UserDeckCard[deck][place];
      compare(format("place {} in deck {}", place, deck), shown ? shown->CardID : 0, account.decks[deck].cards[place]);
    }
  }
  for (size_t set = 0; set < account.masteries.size(); ++set) {
    const MasteryDeckInfoData& shown = *User().UserMasteryDeckInfoList[set];
    compare(format("the name of mastery set {}", set), shown.MasteryDeckName, account.masteries[set].name);
    for (const auto& one : shown.infoList)
      compare(format("mastery {} in set {}", one->Id, set), one->level, account.masteries[set].levels[one->Id - 1]);
  }
}

void CompareProgress(const Account& account, const auto& compare) {
  for (size_t slot = 0; slot < account.quests.slots.size(); ++slot)
    if (const auto quest = User().GetQuestInfoData(static_cast<int>(slot)))
      compare(format("quest {}", slot), quest->QuestCompleteCount, account.quests.slots[slot].count);
  compare("the mission", User().MissionID, account.missions.id);
  compare("its steps", User().subMissionList.size(), account.missions.subs.size());
  for (const backend::SubMission& step : account.missions.subs)
    if (const auto shown = First(User().subMissionList, &SubMissionInfo::subMissionID, step.id)) {
      compare(format("step {}", step.id), shown->completeCount, step.count);
      compare(format("the reward of step {}", step.id), int{shown->isGetReward}, int{step.rewarded});
    }
  compare("class rewards", User().ClassProgressReceivedRewardInfoList.size(), account.class_rewards.size());
  for (const backend::PassTier& tier : account.pass) {
    const auto shown = User().GetSeasonPassRewardInfo(tier.tier);
    compare(format("the rewards of tier {}", tier.tier),
        shown ? shown->m_bReceivedFreeReward + shown->m_bReceivedChargeReward : 0, tier.free + tier.paid);
  }
  compare("the maze's theme", User().MazeThemeID, account.maze_theme);
  compare("its changes", User().MazeThemeChangeRemainCount, account.maze_changes);
  compare("their refills", User().MazeThemeChangeChargeRemainCount, account.maze_charges);
  for (const backend::MazeClear& maze : account.mazes)
    compare(format("the stages of theme {}", maze.theme), User().GetLastClearedMazeID(maze.theme), maze.maze);
  compare("adverts", User().CardPackOpenByADCount, account.ads);
}

}  // namespace

namespace tests {

std::set<std::string> Differences(const Account& account) {
  std::set<std::string> differences;
  const auto compare = [&](const std::string& what, const auto& shown, const auto& kept) {
    bool same = false;
    if constexpr (std::is_same_v<decltype(shown), const std::string&>)
      same = shown == kept;
    else
      same = std::cmp_equal(shown, kept);
    if (!same) differences.insert(format("{}: the player sees {} of {}", what, shown, kept));
  };
  CompareGoods(account, compare);
  CompareChoices(account, compare);
  CompareProgress(account, compare);
  return differences;
}

}  // namespace tests
