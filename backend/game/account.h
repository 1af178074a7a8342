#pragma once
// What the server stores about a player. The names of the members are the keys in the account files, so if you rename a
// member, stored accounts lose its value. To keep it, replace the old name in their texts, in the constructor of
// AccountStore. A new member has its initial value in stored accounts. Times are in Unix seconds; 0 stands for no time.
// Names in capitals, such as BADGEDATA, are data tables.
#include <cstdint>

#include "engine/object.h"

namespace backend {

using engine::List, engine::Shared;

// The id of an item, and how many of it there are.
struct Item {
  int id = 0, count = 0;
};

// An entry in a list of numbers. For example, Feats::maze_plays has a number for each maze stage.
struct IdAndNumber {
  int id = 0, number = 0;
};
int FindNumber(const List<IdAndNumber>& entries, int id);  // 0 if the list has no entry with this id
int& FindOrAddNumber(List<IdAndNumber>& entries, int id);  // if there is no such entry, adds one with the number 0

struct Card {
  int id = 0, level = 0;
  int count = 0;  // all copies that the player ever got; upgrades don't use them up
};

// A card pack in one of the lobby's slots. Unpacking it takes hours. After that, the player can take the contents.
struct CardPack {
  int id = 0;            // 0 for an empty slot
  int player_class = 0;  // the player's class on receiving the pack; the contents depend on it
  // When the unpacking began, and when it ends or has ended. Both are 0 until the unpacking begins.
  std::int64_t unpacking_start = 0, ready_at = 0;
  // 0 unless the player has reserved this pack as the next one to be unpacked. Then this is when the player reserved
  // it, or last opened another pack.
  std::int64_t earliest_start = 0;

  bool IsReserved() const { return earliest_start != 0; }
};

struct Deck {
  std::string name;
  List<int> cards;
};

// The player's tickets of one kind. Mazes, co-op battles and most events cost a ticket; duels are free.
struct Ticket {
  int id = 0, count = 0;
  int daily_count = 0;  // the daily refill raises `count` to this number
  std::int64_t next_refill = 0;
};

// A set of masteries, which strengthen the player in battles. The player pays for their levels with points.
struct MasteryDeck {
  std::string name;
  int points = 0;    // not spent yet
  List<int> levels;  // of all masteries; the first entry belongs to mastery 1
};

struct Mail {
  int id = 0;
  std::string sender, title, body;
  std::int64_t sent_at = 0;
  std::int64_t expires_at = 0;  // when the mail will be deleted
  bool is_read = false;
  List<Item> items;  // attached rewards; the mail is deleted when they are taken
};

struct Emoticon {
  int id = 0;
  int slot = 0;  // slot among the emoticons that the player has chosen for battles, from 1; 0 if not chosen
  std::int64_t received_at = 0;
};

struct Quest {
  int id = 0;     // 0 for an empty slot
  int state = 0;  // QuestState
  int count = 0;  // how often the player has done what the quest asks for
};

struct DailyReward {
  int id = 0;
  std::int64_t taken_at = 0;
  std::int64_t next_reward_at = 0;  // when the player can take the reward after this one
};

struct Quests {
  List<Quest> slots;
  List<DailyReward> daily;
  int offered_pack = 0;           // the card pack that quest points can buy now: id in QUESTCARDPACKDATA
  int changes_today = 0;          // how many quests the player has exchanged for others
  int additions_today = 0;        // how many quests the player has added
  std::int64_t next_renewal = 0;  // when new quests and daily rewards are due
  int uncounted_packs = 0;  // number of opened packs that UpdateProgress has not counted for quests and missions yet
};

// A step of a guide mission. These missions lead new players through the game's features.
struct SubMission {
  int id = 0;
  int count = 0;  // how often the player has done what the step asks for
  bool rewarded = false;
};

// The current guide mission.
struct GuideMission {
  int chapter = 0, id = 0;
  List<SubMission> subs;   // the steps that were reached so far; the last entry is the current step
  bool all_clear = false;  // whether all missions are done; the other members then describe the last one
};

// The player's progress on an attendance board, which has a reward for each day on which the player signs in.
struct Attendance {
  int id = 0;                    // id in ATTENDANCEDATA
  int day = -1;                  // index of the last reward that was given; -1 before the first
  std::int64_t rewarded_at = 0;  // when that reward was given
};

// Which rewards the player has taken from a tier of the season pass. Each tier has a free reward, and another reward
// for players who have paid for the pass.
struct PassTier {
  int tier = 0;
  bool took_paid_reward = false;
  bool took_free_reward = false;
};

// An offer of the bonus shop. It is a row of one of two tables, so one of the two ids is 0.
struct BonusOffer {
  int sequence_id = 0;  // in BONUSSHOPSEQDATA, whose rows are offered in turn
  int random_id = 0;    // in BONUSSHOPRANDOMDATA, from which rows are chosen at random
  bool bought = false;
};

// A package that is offered for a limited time after the player has reached a certain class or level, or got a certain
// card.
struct PackageOffer {
  int type = 0;            // PackageType; each type has a table of its own
  int row_id = 0;          // in the type's table
  std::int64_t until = 0;  // 0 when the offer is over
};

struct Shop {
  List<BonusOffer> bonus;
  int rotations = 0;                  // how often the player has had the bonus offers replaced by others today
  std::int64_t until = 0;             // when new bonus offers are due
  List<IdAndNumber> bought_packages;  // how often the player has bought each package, by id in PACKAGEDATA
  List<PackageOffer> offers;          // also those that are over, so that they are not offered again
  // Of the `offers` with PackageType::Class, the shop shows only one, which the player can exchange for another.
  int shown_offer = 0;        // row_id of the offer that the shop shows; 0 if there is none
  int package_rotations = 0;  // how often the player has exchanged the offer today
};

// Whether the player wants push notifications of a type.
struct Setting {
  int type = 0;  // PushType
  bool is_on = false;
};

struct MazeClear {
  int theme = 0;
  int highest_stage = 0;  // id in MAZEMAPDATA of the highest stage that the player has won in this theme
};

// One side of a past battle.
struct Fighter {
  int uaid = 0;
  std::string name;
  int avatar = 0, level = 0;
  int trophies = 0;             // after the battle
  int trophy_change = 0;        // negative if trophies were lost
  List<int> deck, levels;       // ids and levels of the cards
  int perfect_round_count = 0;  // won rounds in which all five units survived
};

struct PastBattle {
  std::int64_t time = 0;
  int type = 0;  // BattleZoneType
  int rounds = 0;
  // For a maze, the stage's id in MAZEMAPDATA. For a trial (AIEventMode), the opponent's id in EVENTMODEAIDATA.
  // Otherwise 0.
  int stage_or_opponent = 0;
  bool won = false;
  Fighter own, other;  // `other` is the opponent or co-op partner, and empty for a maze
};

// How many duels the player has fought, and how many of them were wins.
struct Duels {
  int fights = 0, wins = 0;
};

struct Badge {
  int id = 0;           // id in BADGEDATA
  int season_rank = 0;  // the player's rank at the end of a season, which is written on the badge
};

// What the account has achieved in battles.
struct Feats {
  List<PastBattle> history;  // the newest first
  Duels duels, season_duels;
  List<IdAndNumber> maze_plays;  // how often each maze stage was played, by id in MAZEMAPDATA
  int best_coop_round = 0;
  int exchangeable_coop_rounds = 0;  // won co-op rounds that the player has not exchanged for a reward yet
  // Progress in events, except for trials, by id in EVENTMODEDATA. The meaning of the number depends on the event:
  //   death match   number of wins in a row
  //   other events  id of the next reward in RANDOMDECKREWARDDATA; 0 for the first reward
  List<IdAndNumber> event_progress;
  // Opponents that the player has beaten in trials (AIEventMode), by id in EVENTMODEAIDATA. The number tells whether
  // the player has taken the reward: RewardWaits or RewardTaken (event_modes.h).
  List<IdAndNumber> trials;
  std::int64_t bonus_event_start = 0;  // start of the last event in which the player got bonus items for duels
  int bonus_item_count = 0;            // how many bonus items the player got in that event
  List<Badge> badges;
  int spent_ticket = 0;  // id of the ticket that was spent on a battle that is not decided yet, or 0
};

// How the last season ended for the account.
struct PastSeason {
  int id = 0;    // the last season that has ended; 0 if there is none
  int rank = 0;  // 0 if unranked
  int trophies = 0, player_class = 1;
  Duels duels;
  int earlier_jewels = 0;  // jewels for duels in still earlier seasons that the player has not received yet
  // False from the end of a season until BeginSeason (seasons.h) has begun the new season for the account.
  bool settled = true;
  // The player has bought the new season's pass while `settled` was false, and will get the pass from BeginSeason.
  bool has_bought_pass = false;
};

// The account's place in the rankings; see rankings.h.
struct Standing {
  // The number of trophies by which the accounts are ranked. It is reduced as soon as a season ends. The trophies in
  // Account::items are reduced later, when BeginSeason is called for the account.
  int trophies = 0;
  int trophies_at_midnight = 0;  // `trophies` at the last midnight before `changed_at`
  std::int64_t changed_at = 0;   // when `trophies` changed last
  // The best rank so far, and the number of trophies with which the account had it. If the account rises only because
  // others lose trophies, these are not updated before the season ends.
  int best_rank = 0, best_trophies = 0;
  PastSeason past_season;
};

// The friends that the player has invited to the game, and the rewards for that.
struct Invited {
  List<int> friends;  // values of Account::uaid
  // Ids of the rewards that the player has taken. A reward that was taken twice is listed twice. The daily reward for a
  // new friend is not listed.
  List<int> taken_rewards;
  int best_class = 0;          // the highest class that a friend has reached
  std::int64_t last_join = 0;  // when the last friend joined
  // The value of `last_join` when the player last took the daily reward for a new friend. A friend who joins on a later
  // day brings the next one.
  std::int64_t last_rewarded_join = 0;
};

struct Account {
  int uaid = 0;                   // the account's number, which identifies it in messages
  std::string uid;                // the account's id as players see it: a letter and the uaid
  List<std::string> credentials;  // hashes of the credentials for signing in; see AccountStore::FindByCredential
  std::string nickname, push_token;
  std::string inviter;  // uid of the player who invited this one
  std::int64_t created_at = 0;
  // The level depends on the experience, the class on the trophies.
  int level = 1, player_class = 1;
  int previous_class = 1;  // the class at the end of the previous season
  int tutorial = 0;        // the finished steps, as bits of TutorialID
  bool has_accepted_terms = false;
  int favourite = 0;     // id of the card whose picture stands for the player
  int avatar = 0;        // id of the chosen avatar
  int deck = 0;          // index of the chosen deck in `decks`
  int mastery_deck = 0;  // index of the chosen set in `masteries`
  List<Item> items;      // currencies, points and the season pass; all other things have their own lists
  List<Card> cards;
  List<CardPack> packs;
  List<Deck> decks;
  List<MasteryDeck> masteries;
  List<Ticket> tickets;
  List<int> avatars;
  List<Emoticon> emoticons;
  List<Mail> mails;
  int last_mail = 0;  // id of the newest mail
  Quests quests;
  GuideMission guide_mission;
  List<Attendance> attendance;
  List<int> class_rewards;  // taken class rewards: ids in TROPHYCOLLECTREWARD
  List<PassTier> pass;
  List<Setting> settings;
  List<MazeClear> mazes;
  Shop shop;
  int packs_opened_by_ads = 0;  // how many card packs the player has opened today by watching advertisements
  int maze_theme = 0;
  int maze_changes_left = 0;  // how often the player can still change the maze's theme today
  // How many more changes the player can get today. Each of them costs watching an advertisement.
  int extra_maze_changes_left = 0;
  std::int64_t last_day = 0;  // when BeginDay (new_day.h) last gave the account new tickets, quests and offers
  // How many days the player was away before the current visit. Set to 0 when the attendance rewards of this day are
  // given.
  int days_away = 0;
  Feats feats;
  Standing standing;
  Invited invited;
  List<std::string> coupons;  // codes that the player has redeemed

  int Count(int item) const;
  void Add(int item, int count);  // only for the kinds of things in `items`; for all others, use Give (rewards.h)
  Card* FindCard(int id);
  int LevelOf(int card) const;  // 0 if the player does not have the card
};

}  // namespace backend
