#pragma once
// What the server keeps of a player. Times are seconds since 1970; where 0 is one, there is none.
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
  std::int64_t opened = 0, ready = 0, reserved = 0;
};

struct Deck {
  std::string name;
  List<int> cards;
};

struct Ticket {
  int id = 0, count = 0, most = 0;
  std::int64_t refill = 0;
};

struct MasteryDeck {
  std::string name;
  int points = 0;    // unspent
  List<int> levels;  // of the masteries from 1 on
};

struct Mail {
  int id = 0;
  std::string sender, title, body;
  std::int64_t sent = 0, ends = 0;
  bool read = false;
  List<Item> items;  // until they are taken
};

struct Emoticon {
  int id = 0, slot = 0;  // from 1; 0 when it is not in use
  std::int64_t since = 0;
};

struct Quest {
  int id = 0, state = 0, count = 0;
};

struct DailyReward {
  int id = 0;
  std::int64_t taken = 0, next = 0;
};

struct Quests {
  List<Quest> slots;
  List<DailyReward> daily;
  int pack = 0;  // QUESTCARDPACKDATA
  int changes = 0, additions = 0;
  std::int64_t reset = 0;
};

struct SubMission {
  int id = 0, count = 0;
  bool rewarded = false;
};

struct Missions {
  int chapter = 0, id = 0;
  List<SubMission> subs;
  bool all_clear = false;
};

struct Attendance {
  int id = 0, day = -1;  // the last that was rewarded, from 0
  std::int64_t rewarded = 0;
};

struct PassTier {
  int tier = 0;
  bool paid = false, free = false;  // taken
};

struct BonusOffer {
  int sequence = 0, random = 0;  // the row of one of the two tables
  bool bought = false;
};

// A package that is offered for a while once its class, level or card is reached.
struct PackageOffer {
  int type = 0, row = 0;  // PackageType, and the row of that type's table
  std::int64_t until = 0;
};

struct Shop {
  List<BonusOffer> bonus;
  int rotations = 0;
  std::int64_t until = 0;
  List<Item> packages;        // by PACKAGEDATA, how often each was bought
  List<PackageOffer> offers;  // all that were ever made
  int shown = 0;              // the row of the one class package that is seen
  int package_rotations = 0;
};

struct Setting {
  int type = 0;
  bool on = false;
};

struct MazeClear {
  int theme = 0, maze = 0;
};

// One side of a past battle.
struct Fighter {
  int uaid = 0;
  std::string name;
  int avatar = 0, level = 0;
  int trophies = 0, won_trophies = 0;  // below 0 when they were lost
  List<int> deck, levels;
  int perfect = 0;  // rounds
};

struct PastBattle {
  std::int64_t time = 0;
  int type = 0;              // BattleZoneType
  int rounds = 0, maze = 0;  // the stage of the maze, or of a trial EVENTMODEAIDATA
  bool won = false;
  Fighter own, other;  // the other is empty in a maze
};

struct Duels {
  int fought = 0, won = 0;
};

// What it has done in battles.
struct Feats {
  List<PastBattle> history;  // the newest first
  Duels duels, season_duels;
  List<Item> maze_plays;                     // by stage
  int best_coop_round = 0, coop_rounds = 0;  // the latter wait for their reward
  List<Item> events;                         // by EVENTMODEDATA: wins in a row, or the reward that comes next
  List<Item> trials;                         // by EVENTMODEAIDATA: 1 when its reward waits, 2 when it was taken
  std::int64_t bonus_event = 0;              // that began then gave so much
  int bonus_got = 0;
  List<Item> badges;  // by BADGEDATA, each with the number that is on it
  int ticket = 0;     // taken for a battle that is not decided yet
};

// How the last season ended for it.
struct PastSeason {
  int id = 0;    // 0 before its first
  int rank = 0;  // 0 without one
  int trophies = 0, player_class = 1;
  Duels duels;
  bool settled = true;     // what follows from that was given and taken
  bool next_pass = false;  // of the new season, bought before it began for the account
};

// Its place among others; see rankings.h.
struct Standing {
  int trophies = 0, at_midnight = 0;     // by which it is ranked, and those when the day of the last change began
  std::int64_t changed = 0;              // that change
  int best_rank = 0, best_trophies = 0;  // ever
  PastSeason past_season;
};

// The friends whom it brought into the game.
struct Invited {
  List<int> friends;                  // accounts
  List<int> rewards;                  // taken ones, each as often as it was
  int best_class = 0;                 // that a friend has reached
  std::int64_t joined = 0;            // when the last friend came
  std::int64_t rewarded_joining = 0;  // the last one for which the reward of the day was taken
};

struct Account {
  int uaid = 0;
  std::string uid;
  List<std::string> credentials;  // marks of what it signs in with; the tokens themselves are not kept
  std::string nickname, push_token, inviter;
  std::int64_t created = 0;
  int level = 1, player_class = 1, previous_class = 1, tutorial = 0;
  bool terms = false;
  int favourite = 0, avatar = 0, deck = 0, mastery_deck = 0;
  List<Item> items;
  List<Card> cards;
  List<CardPack> packs;
  List<Deck> decks;
  List<MasteryDeck> masteries;
  List<Ticket> tickets;
  List<int> avatars;
  List<Emoticon> emoticons;
  List<Mail> mails;
  int last_mail = 0;
  Quests quests;
  Missions missions;
  List<Attendance> attendance;
  List<int> class_rewards;  // taken ones
  List<PassTier> pass;
  List<Setting> settings;
  List<MazeClear> mazes;
  Shop shop;
  int ads = 0;                                             // packs opened today for an advertisement
  int maze_theme = 0, maze_changes = 0, maze_charges = 0;  // changes of the theme, and refills of these, that are left
  std::int64_t last_day = 0;                               // a moment of the last day that has begun for the player
  int days_away = 0;
  Feats feats;
  Standing standing;
  Invited invited;
  List<std::string> coupons;  // used ones

  int Count(int item) const;
  void Add(int item, int count);  // currencies and points
  Card* FindCard(int id);
  int LevelOf(int card) const;  // 0 without it
};

}  // namespace backend
