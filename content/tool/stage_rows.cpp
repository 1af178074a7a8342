// Makes rows of the data tables from mazes.json, coops.json, round_rules.json and challengers.json. The structs named
// …Plan and …Rules describe the entries of these files.
#include <cctype>
#include <charconv>
#include <sstream>

#include <fmt/format.h>

#include "content/tool/json_files.h"
#include "content/tool/rows.h"
#include "tables/battle_tables.h"
#include "tables/mode_tables.h"

namespace content {

struct StagePlan {
  int difficulty = 0;
  int level = 0;  // of its monsters
  int gold = 0;   // for each won round
  int pack = 0;   // item ID of the card pack for winning the stage
  // The monsters of each round: "InkBoar^2 PaperWisp*3" means an InkBoar of grade 2 and three PaperWisps.
  List<std::string> rounds;
};

// A maze with its stages. The data tables use other words: a maze is a row of MAZETHEMEDATA, and a stage is a row of
// MAZEMAPDATA.
struct MazePlan {
  int id = 0;
  std::string name, boss;
  int map = 0;  // ID in BATTLEMAPCOMMONDATA
  List<StagePlan> stages;
};

struct CoopPlan {
  int id = 0;
  int gold = 0;   // for each won round
  int level = 0;  // of the monsters in the first wave; 1 more in each further wave, up to MaxLevel
  // Each wave lasts three rounds, but has only two texts like those in StagePlan::rounds. The first is used for rounds
  // 1 and 2 of the wave, and the second for round 3.
  List<List<std::string>> waves;
  int map = 0;       // given in the file, but not used
  std::string boss;  // given in the file, but not used
};

// The rules for the rounds of one mode. Soul points are what players pay for cards and soul charges.
struct ModeRules {
  // In co-op, a lost round costs the players all their life. So life_loss, more_life_loss, unit_damage and
  // charge_damage have no effect there.
  float life_loss = 0;       // life that the loser of the first round loses
  float more_life_loss = 0;  // how much more life each further round costs than the round before
  // When a player wins a round, the opponent loses additional life. In mazes, the opponent is the boss, and these two
  // values are fractions of the boss's full health.
  float unit_damage = 0;       // for each surviving unit of the winner
  float charge_damage = 0;     // for each soul charge of the winner; only in hard rounds (see RoundRules)
  float placing_time = 0;      // seconds to place cards
  int soul_per_discard = 0;    // soul points for a discarded card, multiplied by its grade
  int soul_per_round = 0;      // soul points at the start of each round
  int soul_per_lost_unit = 0;  // soul points for each of the player's own units that dies
};

struct RoundRules {
  int rounds = 0;                 // the highest number of rounds in a battle
  int hard_every = 0;             // 3: every third round is a hard round, in which soul charges add damage
  ModeRules pvp, pve, coop;       // of duels, mazes and co-op
  float boss_life_loss = 0;       // fraction of its health that a maze's boss loses when the player wins a round
  int coop_soul_per_monster = 0;  // soul points in co-op for killing a monster
};

// A player controlled by the computer: the opponent in an event, and the other player in duels and co-op if no person
// is found.
struct ChallengerPlan {
  int id = 0;
  int mode = 0;  // ID in EVENTMODEDATA; 0 if the challenger is in no event, and so has no reward and no buff
  std::string name;
  int level = 0;
  int trophies = 0;  // duels and co-op take the challenger whose trophies are closest to the player's
  int avatar = 0;
  List<int> reward;  // item and amount
  std::string buff;  // name of the buff that the challenger's units have in the event
  int card_level = 0;
  List<int> deck;  // card IDs
};

struct IdAndName {
  int id = 0;
  std::string name;
};

}  // namespace content

RECORD(content::StagePlan, difficulty, level, gold, pack, rounds)
RECORD(content::MazePlan, id, name, boss, map, stages)
RECORD(content::CoopPlan, id, map, gold, level, boss, waves)
RECORD(content::ModeRules, life_loss, more_life_loss, unit_damage, charge_damage, placing_time, soul_per_discard,
    soul_per_round, soul_per_lost_unit)
RECORD(content::RoundRules, rounds, hard_every, pvp, pve, coop, boss_life_loss, coop_soul_per_monster)
RECORD(content::ChallengerPlan, id, mode, name, level, trophies, avatar, reward, buff, card_level, deck)
RECORD(content::IdAndName, id, name)

namespace content {
namespace {

constexpr int MaxLevel = 15;  // of monsters and cards

// Finds the ID of an entry of a JSON file by its name.
class Ids {
 public:
  explicit Ids(const std::string& path) {
    for (const auto& plan : engine::FromJson<List<IdAndName>>(ReadJsonFile(path))) ids_[plan.name] = plan.id;
  }
  int operator[](const std::string& name) const {
    const auto found = ids_.find(name);
    if (found == ids_.end()) throw std::runtime_error(fmt::format("there is no monster or buff \"{}\"", name));
    return found->second;
  }

 private:
  std::map<std::string, int> ids_;
};

// Returns the id in BATTLEROUNDDATA of a round. `stage` is the id of a maze's stage or of a co-op map.
int RoundID(int stage, int number) { return stage * 100 + number; }

TBL::BATTLEROUNDDATA MakeRound(int id, const std::string& monsters, int level, int gold, const Ids& ids) {
  TBL::BATTLEROUNDDATA round;
  round.Round = id;
  round.RewardID = 1;  // gold
  round.RewardAmount = gold;
  std::istringstream words(monsters);
  for (std::string word; words >> word;) {
    const auto number_after = [&](char mark) {  // returns 1 if the mark is missing
      const size_t position = word.find(mark);
      if (position == word.npos) return 1;
      int number = 0;  // stays 0 if no number follows
      std::from_chars(word.data() + position + 1, word.data() + word.size(), number);
      if (number < 1) throw std::runtime_error(fmt::format("{}: there must be a number above 0 after {}", word, mark));
      return number;
    };
    const int monster = ids[word.substr(0, word.find_first_of("^*"))];
    for (int count = number_after('*'); count > 0; --count) {
      round.Monster_ID.push_back(monster);
      round.Grade.push_back(number_after('^'));
      round.Level.push_back(std::min(level, MaxLevel));
    }
  }
  return round;
}

// Returns the stage's row. The caller adds its rounds and the monsters in them.
TBL::MAZEMAPDATA MakeStage(const MazePlan& maze, const StagePlan& stage, int number, int boss) {
  TBL::MAZEMAPDATA row;
  row.MazeID = maze.id + number;
  row.Lv = number;
  row.MazeDifficulty = stage.difficulty;
  row.MazeLevelImage = row.MazeLevelImageOn = fmt::format("Picture/Maze/Level{}", number);
  row.MazeLevelImageOff = "Picture/Maze/LevelOff";
  row.MazeStageImageColorOn = "Picture/Maze/" + maze.name + "Stage";
  row.MazeStageImageColorOff = "Picture/Maze/StageOff";
  row.MazeName = fmt::format("Maze_{}_{}", maze.name, number);
  row.MazeComment = row.MazeName + "_Text";
  row.MazeBossID = boss;
  row.MazeRewardID = {1, stage.pack};  // gold and the pack
  const auto recommended_level = [&](int more) { return std::min(stage.level + more, MaxLevel); };
  row.MazeRecommendCardLvC = recommended_level(0);
  row.MazeRecommendCardLvR = recommended_level(1);
  row.MazeRecommendCardLvSR = recommended_level(3);
  row.MazeRecommendCardLvSSR = recommended_level(5);
  row.RewardID = row.MazeID;
  row.CommonID = maze.map;
  row.MaxRound = static_cast<int>(stage.rounds.size());
  row.MazeImageOn = "Picture/Boss/" + maze.boss;
  row.MazeImageOff = "Picture/Maze/BossOff";
  return row;
}

void AddMazes(const std::string& folder, const Ids& ids, Rows& rows) {
  List<TBL::MAZETHEMEDATA> themes;
  List<TBL::MAZEMAPDATA> maps;
  List<TBL::MAZEREWARDDATA> rewards;
  List<TBL::BATTLEROUNDDATA> rounds;
  ForEachPlan<MazePlan>(folder + "/mazes.json", [&](const MazePlan& maze) {
    TBL::MAZETHEMEDATA theme;
    theme.MazeThemeID = maze.id;
    theme.MazeMapNameID = "Maze_" + maze.name;
    theme.ThemeBannerID = "Picture/Maze/" + maze.name;
    theme.InfoTooltipID = theme.MazeMapNameID + "_Info";
    theme.BossName = "Monster_" + maze.boss;
    theme.BossImage = "Picture/Boss/" + maze.boss;
    theme.BossImageSmall = theme.BossImageHud = "Picture/Face/" + maze.boss;
    int number = 0;
    for (const auto& stage : maze.stages) {
      TBL::MAZEMAPDATA row = MakeStage(maze, stage, ++number, ids[maze.boss]);
      theme.MazeID.push_back(row.MazeID);
      rewards.push_back({.MazeRewardID = row.MazeID,
          .MazeDifficulty = stage.difficulty,
          .MazeRound = row.MaxRound,
          .RewardID = stage.pack,
          .RewardAmount = 1,
          .MazeRewardPoint = 0});
      for (const auto& monsters : stage.rounds) {
        const int id = RoundID(row.MazeID, static_cast<int>(row.RoundDataID.size()) + 1);
        rounds.push_back(MakeRound(id, monsters, stage.level, stage.gold, ids));
        row.RoundDataID.push_back(id);
        for (const int monster : rounds.back().Monster_ID)
          if (!std::ranges::count(row.MazeMobID, monster) && monster != row.MazeBossID)
            row.MazeMobID.push_back(monster);
      }
      row.MazeMobID_End = row.MazeMobID;
      row.MazeMobID_End.push_back(row.MazeBossID);
      maps.push_back(row);
    }
    themes.push_back(theme);
  });
  rows.Add("MAZETHEMEDATA", themes);
  rows.Add("MAZEMAPDATA", maps);
  rows.Add("MAZEREWARDDATA", rewards);
  rows.Add("BATTLEROUNDDATA", rounds);
}

void AddCoops(const std::string& folder, const Ids& ids, Rows& rows) {
  constexpr int Theme = 100;  // ID in COOPTHEMEDATA of the theme that all players play
  List<TBL::COOPMAPDATA> maps;
  List<TBL::BATTLEROUNDDATA> rounds;
  constexpr int RoundsPerWave = 3;
  ForEachPlan<CoopPlan>(folder + "/coops.json", [&](const CoopPlan& coop) {
    TBL::COOPMAPDATA map;
    map.CoopMapID = coop.id;
    map.CoopThemeID = Theme;
    map.MaxRound = static_cast<int>(coop.waves.size()) * RoundsPerWave;
    for (int number = 1; number <= map.MaxRound; ++number) {
      const int wave = (number - 1) / RoundsPerWave;
      const bool is_last_of_wave = number % RoundsPerWave == 0;
      const std::string& monsters = coop.waves[wave][is_last_of_wave ? 1 : 0];
      map.RoundDataID.push_back(RoundID(coop.id, number));
      rounds.push_back(MakeRound(map.RoundDataID.back(), monsters, coop.level + wave, coop.gold, ids));
    }
    maps.push_back(map);
  });
  rows.Add("COOPMAPDATA", maps);
  rows.Add("BATTLEROUNDDATA", rounds);
}

void AddRoundRules(const std::string& folder, Rows& rows) {
  const auto rules = ReadJsonFileAs<RoundRules>(folder + "/round_rules.json");
  if (rules.rounds > 0 && rules.hard_every < 1)
    throw std::runtime_error("round_rules.json: hard_every must be at least 1");
  List<TBL::BATTLEROUNDRESULTDATA> rounds;
  for (int number = 1; number <= rules.rounds; ++number) {
    const auto life_damage = [&](const ModeRules& mode) {
      return static_cast<int>(mode.life_loss + mode.more_life_loss * static_cast<float>(number - 1));
    };
    const ModeRules &pvp = rules.pvp, &pve = rules.pve, &coop = rules.coop;
    TBL::BATTLEROUNDRESULTDATA round;
    round.Round = number;
    round.PVP_BattleRound = round.PVE_BattleRound = round.COOP_BattleRound = number % rules.hard_every == 0;
    round.PVP_LifeDamagePerUnit = pvp.unit_damage;
    round.PVP_BaseLifeDamage = life_damage(pvp);
    round.PVP_LifeDamagePerSoul = pvp.charge_damage;
    round.PVP_CardSetupTime = pvp.placing_time;
    round.PVP_SoulPointPerCard = pvp.soul_per_discard;
    round.PVP_BaseSoulPoint = pvp.soul_per_round;
    round.PVP_SoulPointPerPawn = pvp.soul_per_lost_unit;
    round.PVE_LifeDamagePerUnit = pve.unit_damage;
    round.PVE_BossLifeDamage = rules.boss_life_loss;
    round.PVE_BaseLifeDamage = life_damage(pve);
    round.PVE_LifeDamagePerSoul = pve.charge_damage;
    round.PVE_CardSetupTime = pve.placing_time;
    round.PVE_SoulPointPerCard = pve.soul_per_discard;
    round.PVE_BaseSoulPoint = pve.soul_per_round;
    round.PVE_SoulPointPerPawn = pve.soul_per_lost_unit;
    round.COOP_LifeDamagePerUnit = coop.unit_damage;
    round.COOP_BaseLifeDamage = life_damage(coop);
    round.COOP_LifeDamagePerSoul = coop.charge_damage;
    round.COOP_CardSetupTime = coop.placing_time;
    round.COOP_SoulPointPerCard = coop.soul_per_discard;
    round.COOP_BaseSoulPoint = coop.soul_per_round;
    round.COOP_SoulPointPerPawn = coop.soul_per_lost_unit;
    round.COOP_SoulPointMonster = rules.coop_soul_per_monster;
    rounds.push_back(round);
  }
  rows.Add("BATTLEROUNDRESULTDATA", rounds);
}

void AddChallengers(const std::string& folder, Rows& rows) {
  const Ids buffs(folder + "/buffs.json");
  List<TBL::EVENTMODEAIDATA> challengers;
  ForEachPlan<ChallengerPlan>(folder + "/challengers.json", [&](const ChallengerPlan& plan) {
    TBL::EVENTMODEAIDATA row;
    row.EventAI_ID = plan.id;
    row.EventData_ID = plan.mode;
    row.EventAI_Name = plan.name;
    row.EventAI_Level = plan.level;
    row.EventAI_Trophy = plan.trophies;
    row.EventAI_AVTID = plan.avatar;
    row.EventAI_Map = 1;
    if (plan.mode) {
      row.EventAI_RewardID = plan.reward[0];
      row.EventAI_RewardAmount = plan.reward[1];
      row.EventAIBuffID = {buffs[plan.buff]};
      row.EventAIBuffText = "Buff_" + plan.buff;
    }
    int* const deck_slots[][2] = {{&row.AI_DeckCard0, &row.AI_DeckCardLv0}, {&row.AI_DeckCard1, &row.AI_DeckCardLv1},
        {&row.AI_DeckCard2, &row.AI_DeckCardLv2}, {&row.AI_DeckCard3, &row.AI_DeckCardLv3},
        {&row.AI_DeckCard4, &row.AI_DeckCardLv4}, {&row.AI_DeckCard5, &row.AI_DeckCardLv5},
        {&row.AI_DeckCard6, &row.AI_DeckCardLv6}, {&row.AI_DeckCard7, &row.AI_DeckCardLv7}};
    for (size_t i = 0; i < std::size(deck_slots); ++i) {
      *deck_slots[i][0] = plan.deck[i];
      *deck_slots[i][1] = plan.card_level;
    }
    challengers.push_back(row);
  });
  rows.Add("EVENTMODEAIDATA", challengers);
}

}  // namespace

void AddStages(const std::string& folder, Rows& rows) {
  const Ids monsters(folder + "/monsters.json");
  AddMazes(folder, monsters, rows);
  AddCoops(folder, monsters, rows);
  AddRoundRules(folder, rows);
  AddChallengers(folder, rows);
}

}  // namespace content
