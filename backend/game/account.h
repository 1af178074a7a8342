#pragma once
// What the server stores about a player. Times are in Unix seconds; 0 stands for no time. The names of the members are
// also the keys in the account files, so they must not change.
#include <cstdint>

#include "engine/object.h"

namespace backend {

using engine::List, engine::Shared;

// A number of equal items. Some lists below use this for other ids that have a number.
struct Item {
  int id = 0, count = 0;
};

struct Card {
  int id = 0, level = 0;
  int count = 0;  // copies that the player has
};

struct CardPack {
  int id = 0;            // 0 for an empty slot
  int player_class = 0;  // the player's class on receiving the pack; the contents depend on it
  // When unpacking began, when it ends, and when the player reserved the pack to be unpacked next.
  std::int64_t opened = 0, ready = 0, reserved = 0;
};

struct Deck {
  std::string name;
  List<int> cards;
};

struct Ticket {
  int id = 0, count = 0;
  int most = 0;             // the daily refill raises `count` to this number
  std::int64_t refill = 0;  // when the next refill is due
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
  std::int64_t sent = 0, ends = 0;  // when it was sent, and when it will be deleted
  bool read = false;
  List<Item> items;  // attached rewards; the mail is deleted when they are taken
};

struct Emoticon {
  int id = 0;
  int slot = 0;            // place among the emoticons that the player can show in battles, from 1; 0 for no place
  std::int64_t since = 0;  // when the player got the emoticon
};

struct Quest {
  int id = 0;     // 0 for an empty slot
  int state = 0;  // QuestState
  int count = 0;  // how often the player has done what the quest asks for
};

struct DailyReward {
  int id = 0;
  std::int64_t taken = 0, next = 0;  // when it was taken, and when the next reward in the list becomes available
};

struct Quests {
  List<Quest> slots;
  List<DailyReward> daily;
  int pack = 0;  // the card pack that the player can buy next with quest points: row of QUESTCARDPACKDATA
  int changes = 0, additions = 0;  // how many quests were exchanged and added today
  std::int64_t reset = 0;          // when new quests and daily rewards are due
};

// A step of a guide mission. These missions lead new players through the game's features.
struct SubMission {
  int id = 0, count = 0;
  bool rewarded = false;
};

// The current guide mission.
struct Missions {
  int chapter = 0, id = 0;
  List<SubMission> subs;   // the steps that were reached so far; the last entry is the current step
  bool all_clear = false;  // all missions are done; the other members then describe the last one
};

// The player's progress on an attendance board, which has a reward for each day on which the player signs in.
struct Attendance {
  int id = 0;                 // row of ATTENDANCEDATA
  int day = -1;               // index of the last reward that was given; -1 before the first
  std::int64_t rewarded = 0;  // when that reward was given
};

// A tier of the season pass. It has a free reward, and another one for players who have paid for the pass.
struct PassTier {
  int tier = 0;
  bool paid = false, free = false;  // whether the player has taken these rewards
};

struct BonusOffer {
  // Rows of BONUSSHOPSEQDATA and BONUSSHOPRANDOMDATA. An offer comes from one of these tables; the other member is 0.
  int sequence = 0, random = 0;
  bool bought = false;
};

// A package that is offered for a limited time after the player has reached a certain class or level, or got a certain
// card.
struct PackageOffer {
  int type = 0, row = 0;   // PackageType, and the row of that type's table
  std::int64_t until = 0;  // 0 when the offer is over
};

struct Shop {
  List<BonusOffer> bonus;
  int rotations = 0;          // how often the player has exchanged the bonus offers today
  std::int64_t until = 0;     // when new bonus offers are due
  List<Item> packages;        // for each row of PACKAGEDATA, how often it was bought
  List<PackageOffer> offers;  // also those that are over, so that they are not offered again
  int shown = 0;              // row of CLASSPACKAGEDATA: the shop shows only one class package at a time
  int package_rotations = 0;  // how often the player has exchanged the shown class package today
};

// Whether the player wants push notifications of a type.
struct Setting {
  int type = 0;  // PushType
  bool on = false;
};

struct MazeClear {
  int theme = 0;
  int maze = 0;  // the highest stage that the player has won in this theme
};

// One side of a past battle.
struct Fighter {
  int uaid = 0;
  std::string name;
  int avatar = 0, level = 0;
  int trophies = 0;        // after the battle
  int won_trophies = 0;    // negative if trophies were lost
  List<int> deck, levels;  // ids and levels of the cards
  int perfect = 0;         // won rounds after which a full team was still alive
};

struct PastBattle {
  std::int64_t time = 0;
  int type = 0;  // BattleZoneType
  int rounds = 0;
  int maze = 0;  // the stage of a maze; for a trial (AIEventMode), the opponent's row of EVENTMODEAIDATA; otherwise 0
  bool won = false;
  Fighter own, other;  // `other` is the opponent or co-op partner, and empty for a maze
};

// How many duels the player has fought and won.
struct Duels {
  int fought = 0, won = 0;
};

// What the account has achieved in battles.
struct Feats {
  List<PastBattle> history;  // the newest first
  Duels duels, season_duels;
  List<Item> maze_plays;  // how often each stage was played
  int best_coop_round = 0;
  int coop_rounds = 0;  // won co-op rounds that were not exchanged for a reward yet
  // Progress in events, by row of EVENTMODEDATA: for a death match, the number of wins in a row; for other events, the
  // next reward as a row of RANDOMDECKREWARDDATA, or 0 for the first reward.
  List<Item> events;
  // Opponents that were beaten in trials (AIEventMode): rows of EVENTMODEAIDATA, each with RewardWaits or RewardTaken.
  List<Item> trials;
  std::int64_t bonus_event = 0;  // start of the bonus event (event_modes.h) that bonus_got belongs to
  int bonus_got = 0;             // items that the account got from that event
  List<Item> badges;             // rows of BADGEDATA, each with the number that is written on the badge
  int ticket = 0;                // id of the ticket spent on a battle that is not decided yet, or 0
};

// How the last season ended for the account.
struct PastSeason {
  int id = 0;    // the last season that ended, even if the account was created afterwards; 0 if none has ended
  int rank = 0;  // 0 if unranked
  int trophies = 0, player_class = 1;
  Duels duels;
  // False from the season's end until BeginSeason (seasons.h) has begun the new season for the account.
  bool settled = true;
  bool next_pass = false;  // the player has already bought the new season's pass, which BeginSeason then gives
};

// The account's place in the rankings; see rankings.h.
struct Standing {
  int trophies = 0;                      // the number that counts for the ranking
  int at_midnight = 0;                   // `trophies` at the last midnight before `changed`
  std::int64_t changed = 0;              // when `trophies` changed last
  int best_rank = 0, best_trophies = 0;  // the best that the account has ever reached
  PastSeason past_season;
};

// The friends that the player has invited to the game, and the rewards for that.
struct Invited {
  List<int> friends;                  // uaids
  List<int> rewards;                  // ids of taken rewards; a reward that was taken twice is listed twice
  int best_class = 0;                 // the highest class that a friend has reached
  std::int64_t joined = 0;            // when the last friend joined
  std::int64_t rewarded_joining = 0;  // value of `joined` when the player last took the daily reward for a new friend
};

struct Account {
  int uaid = 0;                   // the account's number, which identifies it in messages
  std::string uid;                // the account's id as players see it: a letter and the uaid
  List<std::string> credentials;  // hashes of what the player signs in with; see AccountStore::FindByCredential
  std::string nickname, push_token;
  std::string inviter;  // uid of the player who invited this one
  std::int64_t created = 0;
  int level = 1, player_class = 1;
  int previous_class = 1;          // at the end of the last season
  int tutorial = 0;                // the finished steps, as bits of the client's TutorialID
  bool terms = false;              // the player has accepted the terms of use
  int favourite = 0, avatar = 0;   // the card and the avatar that stand for the player
  int deck = 0, mastery_deck = 0;  // indices of the chosen entries of `decks` and `masteries`
  List<Item> items;                // currencies, points and the season pass; all other things have their own lists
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
  Missions missions;
  List<Attendance> attendance;
  List<int> class_rewards;  // rewards that were taken: rows of TROPHYCOLLECTREWARD
  List<PassTier> pass;
  List<Setting> settings;
  List<MazeClear> mazes;
  Shop shop;
  int ads = 0;  // packs opened today by watching an advertisement
  int maze_theme = 0;
  int maze_changes = 0;       // how often the player can still change the maze's theme today
  int maze_charges = 0;       // how often the player can still raise maze_changes by one today
  std::int64_t last_day = 0;  // when BeginDay last began a day for the account
  int days_away = 0;          // days between the last two visits; 0 once today's attendance was rewarded
  Feats feats;
  Standing standing;
  Invited invited;
  List<std::string> coupons;  // codes that the player has redeemed

  int Count(int item) const;
  void Add(int item, int count);  // only for what `items` contains; for anything else, use Give (rewards.h)
  Card* FindCard(int id);
  int LevelOf(int card) const;  // 0 if the player does not have the card
};

}  // namespace backend
