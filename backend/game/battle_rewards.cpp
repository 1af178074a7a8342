#include "backend/game/battle_rewards.h"

#include <algorithm>

#include "backend/game/game_data.h"
#include "backend/game/progress.h"
#include "backend/game/rewards.h"
#include "engine/random.h"
#include "protocol/account_generated.h"
#include "tables/battle_tables.h"
#include "tables/card_pack_tables.h"
#include "tables/card_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

constexpr int Trophy = Id(UserItemType::Trophy);

int RandomCardPack() {
  const auto& packs = TBL::ROTATIONCARDPACKDATA_TABLE::RowsRef();
  return packs[engine::Random::Range(0, static_cast<int>(packs.size()))]->CardPackID;
}

DeedMode DeedModeOf(BattleZoneType type) {
  if (IsMaze(type)) return DeedMode::Maze;
  if (IsCoop(type)) return DeedMode::Coop;
  // Friendly duels only count for tasks that can be done in any battle. Otherwise, two friends could win in turns.
  if (type == BattleZoneType::PVP_Friendly) return DeedMode::Anywhere;
  return type == BattleZoneType::PVP_Matching ? DeedMode::Duel : DeedMode::Event;
}

class BattleCrediting {
 public:
  BattleCrediting(Account& account, BattleZone& zone, const ZonePlayer& player, const Events& events, std::int64_t now)
      : account_(account), zone_(zone), player_(player), events_(events), now_(now), won_(zone.winner == player.team) {}

  Winnings Credit() {
    List<Item> items;  // equal items are merged, since the client shows a tile for each entry
    for (const Item& item : StoreOutcome()) {
      if (item.count == 0 && item.id != Trophy) continue;  // trophies are shown even if unchanged
      if (IsPack(item)) {
        items.push_back(item);  // equal packs stay separate, since each one takes a slot in the lobby
      } else {
        AddTo(items, item);
      }
    }
    if (zone_.type == BattleZoneType::PVP_Matching) AddBonusItem();
    GiveItems(items);
    CountDeeds();
    AddToHistory();
    return std::move(winnings_);
  }

 private:
  // Stores the outcome in the account and in `winnings_`. Returns the rewards, which GiveItems adds to the account.
  List<Item> StoreOutcome() {
    switch (zone_.type) {
      case BattleZoneType::PVP_Matching: return StoreDuel();
      case BattleZoneType::PVE: return StoreMaze();
      case BattleZoneType::Coop_Friendly:
      case BattleZoneType::Coop_Matching: return StoreCoop();
      case BattleZoneType::AIEventMode:
        StoreTrial();  // the client requests the reward later
        return {};
      case BattleZoneType::RandomDeckMode: return StoreDeckEvent(EventModeType::RandomDeckMode);
      case BattleZoneType::MirrorMode: return StoreDeckEvent(EventModeType::MirrorMode);
      case BattleZoneType::DeathMatchMode: return StoreDeathMatch();
      default: return {};  // friendly duels have no rewards
    }
  }

  // The rows are sorted by trophies. Returns the last row that the player has reached, or else the first one.
  static Shared<const TBL::PVPREWARDDATA> DuelRewardFor(int trophies) {
    Shared<const TBL::PVPREWARDDATA> row;
    for (const auto& candidate : TBL::PVPREWARDDATA_TABLE::RowsRef())
      if (!row || candidate->Trophy <= trophies) row = candidate;
    return row;
  }
  // How many trophies the player wins in this battle; negative if the player loses trophies. `trophies` is the player's
  // number of trophies before the battle.
  int TrophyChange(const ZonePlayer& player, int trophies) const {
    if (zone_.type != BattleZoneType::PVP_Matching || zone_.winner == BattleTeamType::None) return 0;
    const auto row = DuelRewardFor(trophies);
    return player.team == zone_.winner ? row->WinTrophy : -std::min(row->LoseTrophy, trophies);
  }

  List<Item> StoreDuel() {
    const int trophies = account_.Count(Trophy);
    const auto row = DuelRewardFor(trophies);
    for (Duels* const duels : {&account_.feats.duels, &account_.feats.season_duels}) {
      ++duels->fights;
      duels->wins += won_;
    }
    trophy_change_ = TrophyChange(player_, trophies);
    List<Item> items{{Trophy, trophy_change_}};
    // A duel that is lost in the first round gives no points, so that players can't collect them by giving up at once.
    const bool gets_pass_points = won_ || zone_.round() > 1;
    if (gets_pass_points) items.push_back({Id(UserItemType::RoyalPassPoint), row->PVPRewardPoint});
    if (won_) {
      items.push_back({row->RewardID, row->RewardAmount});
      items.push_back({RandomCardPack(), 1});
    }
    return items;
  }

  void AddBonusItem() {
    const BonusEvent& bonus = events_.bonus;
    const int received_count = CountReceivedBonusItems(account_, bonus);
    const bool ran_during_duel = bonus.IsRunning(zone_.created_at) || bonus.IsRunning(now_);
    if (!ran_during_duel || received_count >= bonus.max_per_player) return;
    account_.feats.bonus_event_start = bonus.from;  // the event's start time identifies it
    account_.feats.bonus_item_count = received_count + 1;
    winnings_.bonus_items = {{bonus.item, 1}};
  }

  List<Item> StoreMaze() {
    ++FindOrAddNumber(account_.feats.maze_plays, zone_.map);
    List<Item> items{{Id(UserItemType::Gold), player_.gold}};
    if (!won_) return items;
    const auto stage = TBL::MAZEMAPDATA_TABLE::FindById(zone_.map);
    const auto reward = TBL::MAZEREWARDDATA_TABLE::FindById(stage->RewardID);
    items.push_back({reward->RewardID, reward->RewardAmount});
    const int theme = TBL::MazeTheme(zone_.map);
    const auto clear = std::ranges::find(account_.mazes, theme, &MazeClear::theme);
    if (clear == account_.mazes.end())
      account_.mazes.push_back({theme, zone_.map});
    else
      clear->highest_stage = std::max(clear->highest_stage, zone_.map);
    return items;
  }

  // The won rounds are already in the account, since Matchmaker::CreditCoopRounds adds them during the battle.
  List<Item> StoreCoop() {
    const int rounds = player_.rounds_won;
    winnings_.best_coop_round = account_.feats.best_coop_round;
    winnings_.exchangeable_coop_rounds = account_.feats.exchangeable_coop_rounds;
    List<Item> items{{Id(UserItemType::Gold), player_.gold}};
    const int theme = TBL::COOPMAPDATA_TABLE::FindById(zone_.map)->CoopThemeID;
    for (const auto& row : TBL::COOPREWARDDATA_TABLE::RowsRef())
      if (row->CoopThemeID == theme && row->RewardRound <= rounds) items.push_back({row->ItemID, row->ItemCount});
    return items;
  }

  // ---- event modes ----

  // The event that was running when the battle began, even if it has ended since then.
  Shared<const TBL::EVENTMODEDATA> FindEvent(EventModeType type) const {
    return events_.FindRunning(type, zone_.created_at);
  }

  // Adds a message about the player's progress in an event. `opponent` and `reward_state` are only used for trials
  // (AIEventMode), and are 0 for other events. The meaning of `reward_or_wins` depends on the event:
  //   trial         id of the reward that the player has just won
  //   death match   number of wins in a row
  //   other events  id of the reward for the next win
  void AddEventMessage(int event, int opponent, int reward_state, int reward_or_wins) {
    winnings_.later_messages.push_back(Build<S2C_User_EventMode_Update>(
        event, Record<EventModeInfo>(opponent, reward_state, account_.player_class, reward_or_wins)));
  }

  void StoreTrial() {
    const auto opponent = TBL::EVENTMODEAIDATA_TABLE::FindById(zone_.Other(player_)->computer_id);
    if (!won_ || FindNumber(account_.feats.trials, opponent->EventAI_ID))
      return;  // only the first win against each opponent has a reward
    FindOrAddNumber(account_.feats.trials, opponent->EventAI_ID) = RewardWaits;
    AddEventMessage(opponent->EventData_ID, opponent->EventAI_ID, RewardWaits, opponent->EventAI_RewardID);
  }

  // For RandomDeckMode and MirrorMode. Each win gives the next reward of the table. After the last reward, the first
  // one comes again.
  List<Item> StoreDeckEvent(EventModeType type) {
    const auto event = FindEvent(type);
    const auto reward = event && won_ ? RewardForNextWin(account_, event->EventModeID) : nullptr;
    if (!reward) return {};
    int next = 0;  // 0 stands for the first reward
    for (const auto& row : TBL::RANDOMDECKREWARDDATA_TABLE::RowsRef())
      if (row->EventData_ID == reward->EventData_ID && row->RandomRewardID > reward->RandomRewardID) {
        next = row->RandomRewardID;
        break;
      }
    FindOrAddNumber(account_.feats.event_progress, event->EventModeID) = next;
    AddEventMessage(event->EventModeID, /*opponent=*/0, /*reward_state=*/0,
        RewardForNextWin(account_, event->EventModeID)->RandomRewardID);
    return {{reward->RewardID, reward->RewardAmount}};
  }

  List<Item> StoreDeathMatch() {
    const auto event = FindEvent(EventModeType::DeathMatchMode);
    if (!event) return {};
    int& streak = FindOrAddNumber(account_.feats.event_progress, event->EventModeID);  // number of wins in a row
    const auto reward = TBL::NextDeathMatchReward(streak);
    streak = won_ ? streak + 1 : 0;
    AddEventMessage(event->EventModeID, /*opponent=*/0, /*reward_state=*/0, streak);
    if (!won_) return {};
    return {{reward->RewardID_0, reward->RewardAmount_0}, {reward->RewardID_1, reward->RewardAmount_1}};
  }

  // ---- all battles ----

  // Adds `items` and the item from AddBonusItem to the account. Card packs from events are opened at once. Other packs
  // go into free slots. Without a free slot, they are lost.
  void GiveItems(const List<Item>& items) {
    const bool opens_packs = IsEventMode(zone_.type);
    std::vector<Record<st_cardpack_info>> new_packs;
    Reward reward;
    for (const Item& item : items) {
      if (!item.count) continue;
      if (opens_packs || !IsPack(item))
        Give(account_, item, now_, reward);
      else if (const CardPack* const slot = PutIntoFreeSlot(account_, item.id))
        new_packs.push_back(ToRecord(static_cast<size_t>(slot - account_.packs.data()), *slot));
    }
    for (const Item& item : winnings_.bonus_items) Give(account_, item, now_, reward);
    reward.Flatten();  // so that reward.items and reward.cards also include the contents of packs
    winnings_.items = opens_packs ? reward.items : items;
    if (opens_packs)
      for (const Card& card : reward.cards) winnings_.items.push_back({card.id, card.count});
    AddChangeMessages(UpdateClass(account_), reward, new_packs);
  }

  void AddChangeMessages(
      int class_change, const Reward& reward, const std::vector<Record<st_cardpack_info>>& new_packs) {
    if (class_change || !reward.items.empty() || !reward.cards.empty() || !new_packs.empty())
      winnings_.later_messages.insert(winnings_.later_messages.begin(),
          Build<S2C_User_Data_Changed>(class_change, ToRecords(reward.items), ToRecords(reward.cards), new_packs));
  }

  void CountDeeds() {
    const DeedMode mode = DeedModeOf(zone_.type);
    DeedCounter deeds(account_);
    const auto count = [&](Deed deed, int times, int target = 0) {
      if (times > 0) deeds.Count({deed, times, mode, target});
    };
    count(Deed::Fight, 1);
    count(Deed::Win, won_);
    count(Deed::WinPerfectly, player_.perfect_round_count);
    if (mode == DeedMode::Maze) count(Deed::ClearMaze, won_, zone_.map);
    if (mode == DeedMode::Coop) count(Deed::ClearCoopRound, player_.rounds_won);
    if (mode == DeedMode::Duel)
      for (const int card_class : player_.used_card_classes) count(Deed::FightWithCardClass, 1, card_class);
    for (const auto& [deed, times] : player_.deeds) count(deed, times);
    winnings_.quests = deeds.ProgressedQuests();
    const bool has_bonus_item = !winnings_.bonus_items.empty();
    winnings_.build_progress_messages = [deeds, has_bonus_item, &account = account_, &bonus = events_.bonus] {
      List<Packet> messages = deeds.Messages();
      // The client counts the bonus items that it gets with the results of battles. But it gets no result if the player
      // restarts the game and then gives up the battle. For this case, this message contains the new count.
      if (has_bonus_item) messages.push_back(Build<S2C_User_GMEvent_Update>(ToRecords(account, bonus)));
      return messages;
    };
  }

  void AddToHistory() {
    constexpr size_t MaxBattles = 20;
    PastBattle battle{.time = now_,
        .type = static_cast<int>(zone_.type),
        .rounds = zone_.round(),
        .won = won_,
        .own = FighterOf(player_, trophy_change_),
        .other = {}};
    battle.own.trophies = account_.Count(Trophy);
    if (const ZonePlayer* const other = zone_.Other(player_)) {
      battle.other = FighterOf(*other, TrophyChange(*other, other->trophies));
      battle.other.trophies += battle.other.trophy_change;  // the number after the battle
      if (zone_.type == BattleZoneType::AIEventMode) battle.stage_or_opponent = other->computer_id;
    } else {  // only mazes have no other player
      battle.stage_or_opponent = zone_.map;
    }
    account_.feats.history.insert(account_.feats.history.begin(), battle);
    if (account_.feats.history.size() > MaxBattles) account_.feats.history.resize(MaxBattles);
  }

  static Fighter FighterOf(const ZonePlayer& player, int trophy_change) {
    Fighter fighter{.uaid = player.uaid,
        .name = player.name,
        .avatar = player.avatar,
        .level = player.level,
        .trophies = player.trophies,
        .trophy_change = trophy_change,
        .deck = {},
        .levels = {},
        .perfect_round_count = player.perfect_round_count};
    for (const ZoneCard& card : player.deck) {
      fighter.deck.push_back(card.id);
      fighter.levels.push_back(card.level);
    }
    return fighter;
  }

  Account& account_;
  BattleZone& zone_;
  const ZonePlayer& player_;
  const Events& events_;
  const std::int64_t now_;
  const bool won_;
  int trophy_change_ = 0;
  Winnings winnings_;
};

}  // namespace

Winnings CreditBattle(
    Account& account, BattleZone& zone, const ZonePlayer& player, const Events& events, std::int64_t now) {
  return BattleCrediting(account, zone, player, events, now).Credit();
}

}  // namespace backend
