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

int RandomBag() {
  const auto& bags = TBL::ROTATIONCARDPACKDATA_TABLE::RowsRef();
  return bags[engine::Random::Range(0, static_cast<int>(bags.size()))]->CardPackID;
}

bool IsBag(const Item& item) { return TBL::ITEMDATA_TABLE::FindById(item.id)->ItemType == UserItemType::CardPack; }

class BattleCrediting {
 public:
  BattleCrediting(Account& account, BattleZone& zone, const ZonePlayer& player, const Events& events, std::int64_t now)
      : account_(account), zone_(zone), player_(player), events_(events), now_(now), won_(zone.winner == player.team) {}

  Winnings Credit() {
    List<Item> items;  // each is a tile in the result; bags are not merged, since each takes a slot
    for (const Item& item : Goods())
      if (item.count != 0 || item.id == Trophy) {
        if (IsBag(item)) {
          items.push_back(item);
        } else {
          AddTo(items, item);
        }
      }
    if (zone_.type == BattleZoneType::PVP_Matching) AddBonus();
    Give(items);
    if (zone_.type != BattleZoneType::PVP_Friendly) CountDeeds();
    AddToHistory();
    return std::move(winnings_);
  }

 private:
  List<Item> Goods() {
    switch (zone_.type) {
      case BattleZoneType::PVP_Matching: return GoodsOfDuel();
      case BattleZoneType::PVE: return GoodsOfMaze();
      case BattleZoneType::Coop_Friendly:
      case BattleZoneType::Coop_Matching: return GoodsOfCoop();
      case BattleZoneType::AIEventMode:
        MarkTrialWon();  // the client asks for the reward later
        return {};
      case BattleZoneType::RandomDeckMode: return GoodsOfDeckEvent(EventModeType::RandomDeckMode);
      case BattleZoneType::MirrorMode: return GoodsOfDeckEvent(EventModeType::MirrorMode);
      case BattleZoneType::DeathMatchMode: return GoodsOfDeathMatch();
      default: return {};  // friendly duels have no rewards
    }
  }

  static Shared<const TBL::PVPREWARDDATA> RewardOf(int trophies) {
    Shared<const TBL::PVPREWARDDATA> row;
    for (const auto& candidate : TBL::PVPREWARDDATA_TABLE::RowsRef())
      if (!row || candidate->Trophy <= trophies) row = candidate;
    return row;
  }
  // A draw is a defeat for both players, but costs no trophies.
  int TrophyChange(const ZonePlayer& player, int trophies) const {
    if (zone_.type != BattleZoneType::PVP_Matching || zone_.winner == BattleTeamType::None) return 0;
    const auto row = RewardOf(trophies);
    return player.team == zone_.winner ? row->WinTrophy : -std::min(row->LoseTrophy, trophies);
  }

  List<Item> GoodsOfDuel() {
    const int trophies = account_.Count(Trophy);
    const auto row = RewardOf(trophies);
    for (Duels* const duels : {&account_.feats.duels, &account_.feats.season_duels}) {
      ++duels->fought;
      duels->won += won_;
    }
    trophy_change_ = TrophyChange(player_, trophies);
    List<Item> items{{Trophy, trophy_change_}};
    const bool earned = won_ || zone_.round() > 1;  // nothing for players who give up at once, again and again
    if (earned) items.push_back({Id(UserItemType::RoyalPassPoint), row->PVPRewardPoint});
    if (won_) {
      items.push_back({row->RewardID, row->RewardAmount});
      items.push_back({RandomBag(), 1});
    }
    return items;
  }

  void AddBonus() {
    const BonusEvent& bonus = events_.bonus;
    const int got = ReceivedBonusItems(account_, bonus);
    if (!bonus.IsRunning(now_) || got >= bonus.max_per_player) return;
    account_.feats.bonus_event = bonus.from;
    account_.feats.bonus_got = got + 1;
    winnings_.event_items = {{bonus.item, 1}};
  }

  List<Item> GoodsOfMaze() {
    ++ValueOf(account_.feats.maze_plays, zone_.map);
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
      clear->maze = std::max(clear->maze, zone_.map);
    return items;
  }

  List<Item> GoodsOfCoop() {
    const int rounds = player_.rounds_won;
    winnings_.best_coop_round = account_.feats.best_coop_round;
    winnings_.coop_rounds = account_.feats.coop_rounds;
    List<Item> items{{Id(UserItemType::Gold), player_.gold}};
    const int theme = TBL::COOPMAPDATA_TABLE::FindById(zone_.map)->CoopThemeID;
    for (const auto& row : TBL::COOPREWARDDATA_TABLE::RowsRef())
      if (row->CoopThemeID == theme && row->RewardRound <= rounds) items.push_back({row->ItemID, row->ItemCount});
    return items;
  }

  // ---- event modes ----

  // The event that the battle belongs to, also if the event has ended since the battle began.
  Shared<const TBL::EVENTMODEDATA> Event(EventModeType type) const {
    return events_.FindRunning(type, zone_.created_at);
  }

  void AddEventMessage(int event, int id, int state, int reward) {
    winnings_.later_messages.push_back(
        Build<S2C_User_EventMode_Update>(event, Record<EventModeInfo>(id, state, account_.player_class, reward)));
  }

  void MarkTrialWon() {
    const auto level = TBL::EVENTMODEAIDATA_TABLE::FindById(zone_.Other(player_)->ai);
    if (!won_ || ValueOf(account_.feats.trials, level->EventAI_ID)) return;
    ValueOf(account_.feats.trials, level->EventAI_ID) = RewardWaits;
    AddEventMessage(level->EventData_ID, level->EventAI_ID, RewardWaits, level->EventAI_RewardID);
  }

  // Gives the rewards in the order of the table, and starts over after the last one.
  List<Item> GoodsOfDeckEvent(EventModeType type) {
    const auto event = Event(type);
    const auto reward = event && won_ ? NextDeckReward(account_, event->EventModeID) : nullptr;
    if (!reward) return {};
    int next = 0;
    for (const auto& row : TBL::RANDOMDECKREWARDDATA_TABLE::RowsRef())
      if (row->EventData_ID == reward->EventData_ID && row->RandomRewardID > reward->RandomRewardID && !next)
        next = row->RandomRewardID;
    ValueOf(account_.feats.events, event->EventModeID) = next;  // 0 stands for the first reward
    AddEventMessage(event->EventModeID, 0, 0, NextDeckReward(account_, event->EventModeID)->RandomRewardID);
    return {{reward->RewardID, reward->RewardAmount}};
  }

  List<Item> GoodsOfDeathMatch() {
    const auto event = Event(EventModeType::DeathMatchMode);
    if (!event) return {};
    int& streak = ValueOf(account_.feats.events, event->EventModeID);
    const auto reward = TBL::DeathMatchReward(streak);
    streak = won_ ? streak + 1 : 0;
    AddEventMessage(event->EventModeID, 0, 0, streak);
    if (!won_) return {};
    return {{reward->RewardID_0, reward->RewardAmount_0}, {reward->RewardID_1, reward->RewardAmount_1}};
  }

  // ---- crediting ----

  // Bags go into a free slot, and are lost if there is none. Bags from event modes are opened at once.
  void Give(const List<Item>& items) {
    const bool opens_bags = IsEventMode(zone_.type);
    std::vector<Record<st_cardpack_info>> bags;
    Reward reward;
    for (const Item& item : items) {
      if (!item.count) continue;
      if (opens_bags || !IsBag(item))
        backend::Give(account_, item, now_, reward);
      else if (const CardPack* const kept = PutIntoFreeSlot(account_, item.id))
        bags.push_back(ToRecord(static_cast<size_t>(kept - account_.packs.data()), *kept));
    }
    for (const Item& item : winnings_.event_items) backend::Give(account_, item, now_, reward);
    reward.Flatten();
    winnings_.items = opens_bags ? reward.items : items;
    if (opens_bags)
      for (const Card& card : reward.cards) winnings_.items.push_back({card.id, card.count});
    const int class_change = UpdateClass(account_);
    if (class_change || !reward.items.empty() || !reward.cards.empty() || !bags.empty())
      winnings_.later_messages.insert(winnings_.later_messages.begin(),
          Build<S2C_User_Data_Changed>(class_change, ToRecords(reward.items), ToRecords(reward.cards), bags));
    if (HasTickets(account_, reward))
      winnings_.later_messages.push_back(Build<S2C_User_Ticket_Update>(ToRecords(account_.tickets)));
  }

  void CountDeeds() {
    const BattleZoneType type = zone_.type;
    const DeedMode mode = IsMaze(type)                           ? DeedMode::Maze
                          : IsCoop(type)                         ? DeedMode::Coop
                          : type == BattleZoneType::PVP_Matching ? DeedMode::Duel
                                                                 : DeedMode::Event;
    Deeds deeds(account_);
    const auto count = [&](Deed deed, int times, int target = 0) {
      if (times > 0) deeds.Count({deed, times, mode, target});
    };
    count(Deed::Fight, 1);
    count(Deed::Win, won_);
    count(Deed::WinPerfectly, player_.perfect);
    if (mode == DeedMode::Maze) count(Deed::ClearMaze, won_, zone_.map);
    if (mode == DeedMode::Coop) count(Deed::ClearCoopRound, player_.rounds_won);
    if (mode == DeedMode::Duel)
      for (const int card_class : player_.classes) count(Deed::FightWithClass, 1, card_class);
    for (const auto& [deed, times] : player_.deeds) count(deed, times);
    winnings_.quests = deeds.ProgressedQuests();
    const bool got_bonus = !winnings_.event_items.empty();
    winnings_.progress_messages = [deeds, got_bonus, &account = account_, &bonus = events_.bonus] {
      List<Packet> messages = deeds.Messages();
      // The client counts the bonus when it shows the result, which players who give up from the lobby don't see.
      if (got_bonus) messages.push_back(Build<S2C_User_GMEvent_Update>(ToRecords(account, bonus)));
      return messages;
    };
  }

  void AddToHistory() {
    constexpr size_t MaxBattles = 20;
    PastBattle battle{
        now_, static_cast<int>(zone_.type), zone_.round(), 0, won_, FighterOf(player_, trophy_change_), {}};
    battle.own.trophies = account_.Count(Trophy);
    if (const ZonePlayer* const other = zone_.Other(player_)) {
      battle.other = FighterOf(*other, TrophyChange(*other, other->trophies));
      battle.other.trophies += battle.other.won_trophies;  // after the battle, as in that player's own history
      if (zone_.type == BattleZoneType::AIEventMode) battle.maze = other->ai;
    } else {
      battle.maze = zone_.map;
    }
    account_.feats.history.insert(account_.feats.history.begin(), battle);
    if (account_.feats.history.size() > MaxBattles) account_.feats.history.resize(MaxBattles);
  }

  static Fighter FighterOf(const ZonePlayer& player, int trophy_change) {
    Fighter fighter{
        player.uaid, player.name, player.avatar, player.level, player.trophies, trophy_change, {}, {}, player.perfect};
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
