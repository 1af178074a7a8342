#pragma once
// What the server stores of a player. Times are in Unix seconds; 0 means none. The names of the members are also the
// keys in the account files, so they must not change.
#include <cstdint>

#include "engine/object.h"

namespace backend {

using engine::List, engine::Shared;

struct Item {
  int id = 0, count = 0;
};

struct Card {
  int id = 0, level = 0, count = 0;
};

struct CardPack {
  int id = 0;  // 0 for an empty slot
  int player_class = 0;
  // When unpacking began, when it ends, and when the player reserved the pack to be unpacked next.
  std::int64_t opened = 0, ready = 0, reserved = 0;
};

struct Deck {
  std::string name;
  List<int> cards;
};

struct Ticket {
  int id = 0, count = 0;
  int most = 0;             // the number of tickets after a daily refill
  std::int64_t refill = 0;  // when the next refill is due
};

struct MasteryDeck {
  std::string name;
  int points = 0;    // unspent
  List<int> levels;  // level of each mastery; masteries count from 1, so the first entry is that of mastery 1
};

struct Mail {
  int id = 0;
  std::string sender, title, body;
  std::int64_t sent = 0, ends = 0;
  bool read = false;
  List<Item> items;  // attached rewards; the mail is deleted when they are taken
};

struct Emoticon {
  int id = 0, slot = 0;    // slots count from 1; 0 when the emoticon is not in use
  std::int64_t since = 0;  // when the player got the emoticon
};

struct Quest {
  int id = 0;     // 0 for an empty slot
  int state = 0;  // QuestState
  int count = 0;  // progress
};

struct DailyReward {
  int id = 0;
  std::int64_t taken = 0, next = 0;  // when it was taken, and from when on the next reward can be taken
};

struct Quests {
  List<Quest> slots;
  List<DailyReward> daily;
  int pack = 0;                    // the card pack that quest points buy next: row of QUESTCARDPACKDATA
  int changes = 0, additions = 0;  // how many quests were exchanged and added today
  std::int64_t reset = 0;          // when new quests and daily rewards are due
};

// A step of a guide mission.
struct SubMission {
  int id = 0, count = 0;
  bool rewarded = false;
};

// The current mission of the guide.
struct Missions {
  int chapter = 0, id = 0;
  List<SubMission> subs;   // the steps that were reached so far; the last entry is the current step
  bool all_clear = false;  // all missions are done; the last one stays here
};

struct Attendance {
  int id = 0;                 // row of ATTENDANCEDATA
  int day = -1;               // the day that was rewarded last, counted from 0; -1 before the first
  std::int64_t rewarded = 0;  // when that was
};

struct PassTier {
  int tier = 0;
  bool paid = false, free = false;  // whether the paid and the free reward were taken
};

struct BonusOffer {
  int sequence = 0, random = 0;  // row of BONUSSHOPSEQDATA or of BONUSSHOPRANDOMDATA; the other is 0
  bool bought = false;
};

// A package that is offered for a limited time once the player has reached a certain class, level or card.
struct PackageOffer {
  int type = 0, row = 0;  // PackageType, and the row of that type's table
  std::int64_t until = 0;
};

struct Shop {
  List<BonusOffer> bonus;
  int rotations = 0;          // how often the player has exchanged the bonus offers today
  std::int64_t until = 0;     // when new bonus offers are due
  List<Item> packages;        // for each row of PACKAGEDATA, how often it was bought
  List<PackageOffer> offers;  // including those whose time is over
  int shown = 0;              // row of the class package that the shop shows, which is one at a time
  int package_rotations = 0;  // how often the player has exchanged it today
};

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
  int trophies = 0, won_trophies = 0;  // won_trophies is negative when trophies were lost
  List<int> deck, levels;
  int perfect = 0;  // rounds won with a full team alive
};

struct PastBattle {
  std::int64_t time = 0;
  int type = 0;              // BattleZoneType
  int rounds = 0, maze = 0;  // maze: the stage; for a trial, the row of EVENTMODEAIDATA
  bool won = false;
  Fighter own, other;  // the account's side; the opponent or co-op partner, empty in a maze
};

// The numbers of duels.
struct Duels {
  int fought = 0, won = 0;
};

// What the account has achieved in battles.
struct Feats {
  List<PastBattle> history;  // the newest first
  Duels duels, season_duels;
  List<Item> maze_plays;  // how often each stage was played
  int best_coop_round = 0;
  int coop_rounds = 0;           // won co-op rounds that were not exchanged for a reward yet
  List<Item> events;             // for each row of EVENTMODEDATA: wins in a row, or the next reward
  List<Item> trials;             // for each row of EVENTMODEAIDATA: RewardWaits or RewardTaken
  std::int64_t bonus_event = 0;  // start of the bonus event that bonus_got belongs to
  int bonus_got = 0;             // items that the account got from that event
  List<Item> badges;             // rows of BADGEDATA, each with the number that is written on the badge
  int ticket = 0;                // id of the ticket spent on a battle that is not decided yet, or 0
};

// How the last season ended for the account.
struct PastSeason {
  int id = 0;    // the last season that ended, also if the account was created later; 0 if none has ended
  int rank = 0;  // 0 if unranked
  int trophies = 0, player_class = 1;
  Duels duels;
  bool settled = true;     // false from the season's end until the account has begun the new one; see seasons.h
  bool next_pass = false;  // the new season's pass was bought before the account began that season
};

// The account's place in the rankings; see rankings.h.
struct Standing {
  int trophies = 0, at_midnight = 0;     // for the ranking: now, and at the last midnight before `changed`
  std::int64_t changed = 0;              // when trophies changed last
  int best_rank = 0, best_trophies = 0;  // of all time
  PastSeason past_season;
};

// The friends that the player has invited to the game, and the rewards for that.
struct Invited {
  List<int> friends;                  // uaids
  List<int> rewards;                  // ids of taken rewards; a reward that was taken twice is listed twice
  int best_class = 0;                 // the highest class that a friend has reached
  std::int64_t joined = 0;            // when the last friend joined
  std::int64_t rewarded_joining = 0;  // value of `joined` when the daily reward was taken last
};

struct Account {
  int uaid = 0;
  std::string uid;
  List<std::string> credentials;  // hashes of the credentials that sign in to the account; tokens are never stored
  std::string nickname, push_token;
  std::string inviter;  // uid of the player who invited this one
  std::int64_t created = 0;
  int level = 1, player_class = 1;
  int previous_class = 1;  // at the end of the last season
  int tutorial = 0;        // the steps that are done, as the client's bits
  bool terms = false;      // the player has accepted the terms of use
  int favourite = 0, avatar = 0;
  int deck = 0, mastery_deck = 0;  // indices of the chosen ones
  List<Item> items;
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
  List<int> class_rewards;  // ids of the rewards that were taken
  List<PassTier> pass;
  List<Setting> settings;
  List<MazeClear> mazes;
  Shop shop;
  int ads = 0;  // packs opened today by watching an advertisement
  int maze_theme = 0;
  int maze_changes = 0;       // how often the player can still change the maze's theme today
  int maze_charges = 0;       // how often the player can still get another change today
  std::int64_t last_day = 0;  // a time on the last day that BeginDay has handled
  int days_away = 0;          // days between the last two visits; 0 once today's attendance was rewarded
  Feats feats;
  Standing standing;
  Invited invited;
  List<std::string> coupons;  // codes that the player has redeemed

  int Count(int item) const;
  void Add(int item, int count);  // only for items that are in `items`: currencies, points and the season pass
  Card* FindCard(int id);
  int LevelOf(int card) const;  // 0 if the account lacks the card
};

}  // namespace backend
