#include "tests/journeys/account_differences.h"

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

void ComparePossessions(const Account& account, const auto& compare) {
  const std::pair<UserItemType, int> client_amounts[] = {{UserItemType::Gold, User().m_iGold},
      {UserItemType::Cash, User().m_iJewel}, {UserItemType::ChargedCash, User().m_iChargedJewel},
      {UserItemType::QuestPoint, User().m_iQuestPoint}, {UserItemType::RoyalPassPoint, User().m_iRoyalPass},
      {UserItemType::Exp, User().m_iEXP}, {UserItemType::Trophy, User().m_iTrophy},
      {UserItemType::SeasonPassTier, User().m_curSeasonPassTier},
      {UserItemType::SeasonPassGoldPoint, User().m_curSeasonPassGoldPoint},
      {UserItemType::SeasonPassGold, User().m_curSeasonPassReceiveGold}};
  for (const auto& [type, client_amount] : client_amounts) {
    const int item = static_cast<int>(type);
    compare(format("item {}", item), client_amount, account.Count(item));
  }
  compare("the class", User().m_iClass, account.player_class);
  compare("the player's level", User().m_level, account.level);
  for (const auto& [id, card] : User().CardDataDic) {
    // The server stores only the cards that the player has. The client must have 0 copies of any other card; its level
    // is not checked.
    const auto found = std::ranges::find(account.cards, id, &backend::Card::id);
    const backend::Card server_card = found == account.cards.end() ? backend::Card{id, card->Level, 0} : *found;
    compare(format("copies of card {}", id), card->CardCount, server_card.count);
    compare(format("the level of card {}", id), card->Level, server_card.level);
  }
  for (const auto& [id, emoticon] : User().EmoticonDataDic)
    compare(format("emoticon {}", id), int{emoticon->IsHaved},
        std::ranges::count(account.emoticons, id, &backend::Emoticon::id));
  for (const auto& [id, avatar] : User().AvatarInfoDic)
    compare(format("avatar {}", id), int{avatar->IsHaved}, std::ranges::count(account.avatars, id));
  for (const backend::Ticket& ticket : account.tickets)
    compare(format("ticket {}", ticket.id), User().GetUserTicketItemCount(UserItemType{ticket.id}), ticket.count);
  for (size_t slot = 0; slot < account.packs.size(); ++slot)
    compare(format("the pack in slot {}", slot), User().CardPackInfoList[slot]->Id, account.packs[slot].id);
  constexpr size_t MaxMails = 100;  // the server sends only the first 100
  compare("the number of mails", User().UserPostInfoList.size(), std::min(account.mails.size(), MaxMails));
}

void CompareChoices(const Account& account, const auto& compare) {
  compare("the deck's number", User().CurDeckCardIndex, account.deck);
  compare("the mastery set's number", User().CurMasteryIndex, account.mastery_deck);
  compare("the avatar", User().CurAvatarID, account.avatar);
  compare("the favourite card", User().PreferCardID, account.favourite);
  for (size_t deck = 0; deck < account.decks.size(); ++deck) {
    compare(format("the name of deck {}", deck), User().UserDeckNameList[deck], account.decks[deck].name);
    for (size_t index = 0; index < account.decks[deck].cards.size(); ++index) {
      const auto& client_card = User().UserDeckCard[deck][index];
      compare(format("card {} in deck {}", index, deck), client_card ? client_card->CardID : 0,
          account.decks[deck].cards[index]);
    }
  }
  for (size_t set = 0; set < account.masteries.size(); ++set) {
    const MasteryDeckInfoData& client_set = *User().UserMasteryDeckInfoList[set];
    compare(format("the name of mastery set {}", set), client_set.MasteryDeckName, account.masteries[set].name);
    for (const auto& mastery : client_set.infoList)
      compare(format("mastery {} in set {}", mastery->Id, set), mastery->level,
          account.masteries[set].levels[mastery->Id - 1]);
  }
}

void CompareProgress(const Account& account, const auto& compare) {
  for (size_t slot = 0; slot < account.quests.slots.size(); ++slot)
    if (const auto quest = User().GetQuestInfoData(static_cast<int>(slot)))
      compare(format("the progress of quest {}", slot), quest->QuestCompleteCount, account.quests.slots[slot].count);
  compare("the guide mission", User().MissionID, account.guide_mission.id);
  compare("the number of steps of the guide mission", User().subMissionList.size(), account.guide_mission.subs.size());
  for (const backend::SubMission& step : account.guide_mission.subs)
    if (const auto client_step = First(User().subMissionList, &SubMissionInfo::subMissionID, step.id)) {
      compare(format("the progress of step {}", step.id), client_step->completeCount, step.count);
      compare(format("the reward of step {}", step.id), int{client_step->isGetReward}, int{step.rewarded});
    }
  compare("the number of class rewards taken", User().ClassProgressReceivedRewardInfoList.size(),
      account.class_rewards.size());
  for (const backend::PassTier& tier : account.pass) {
    const auto client_tier = User().GetSeasonPassRewardInfo(tier.tier);
    compare(format("the number of rewards taken from tier {}", tier.tier),
        client_tier ? client_tier->m_bReceivedFreeReward + client_tier->m_bReceivedChargeReward : 0,
        tier.took_free_reward + tier.took_paid_reward);
  }
  compare("the maze's theme", User().MazeThemeID, account.maze_theme);
  compare(
      "today's remaining changes of the maze's theme", User().MazeThemeChangeRemainCount, account.maze_changes_left);
  compare("today's remaining changes of the maze's theme for watching adverts", User().MazeThemeChangeChargeRemainCount,
      account.extra_maze_changes_left);
  for (const backend::MazeClear& maze : account.mazes)
    compare(format("the last won stage of theme {}", maze.theme), User().GetLastClearedMazeID(maze.theme),
        maze.highest_stage);
  compare("packs opened for adverts today", User().CardPackOpenByADCount, account.packs_opened_by_ads);
}

}  // namespace

namespace tests {

std::set<std::string> Differences(const Account& account) {
  std::set<std::string> differences;
  const auto compare = [&](const std::string& what, const auto& client_value, const auto& server_value) {
    bool is_equal = false;
    if constexpr (std::is_same_v<decltype(client_value), const std::string&>)
      is_equal = client_value == server_value;
    else
      is_equal = std::cmp_equal(client_value, server_value);
    if (!is_equal)
      differences.insert(format("{}: {} in the client, {} on the server", what, client_value, server_value));
  };
  ComparePossessions(account, compare);
  CompareChoices(account, compare);
  CompareProgress(account, compare);
  return differences;
}

}  // namespace tests
