// Rows for battles, from mazes.json, coops.json, round_rules.json and challengers.json.
#include <cctype>
#include <charconv>
#include <sstream>

#include <fmt/format.h>

#include "content/tool/described.h"
#include "content/tool/rows.h"
#include "tables/battle_tables.h"
#include "tables/mode_tables.h"

namespace content {

struct StagePlan {
  int difficulty = 0, level = 0;  // the level is that of its monsters
  int gold = 0;                   // for each won round
  int pack = 0;                   // the card pack that it gives
  List<std::string> rounds;       // "InkBoar^2 PaperWisp*3": an InkBoar of grade 2, three PaperWisps
};

struct MazePlan {
  int id = 0;
  std::string name, boss;
  int map = 0;  // row of BATTLEMAPCOMMONDATA
  List<StagePlan> stages;
};

struct CoopPlan {
  int id = 0, map = 0, gold = 0, level = 0;
  std::string boss;
  List<List<std::string>> waves;  // three rounds each: monsters of the first two, and of the hard third
};

struct ModeRules {
  float base = 0, more = 0;  // life that a lost round costs, and its rise with each round
  float unit = 0, soul = 0;  // added for each surviving unit and each soul charge of the winner
  float setup = 0;           // seconds to place cards
  int card = 0;              // soul points for a card given back, for each star
  int points = 0, pawn = 0;  // soul points for each round and each kill
};

struct RoundRules {
  int rounds = 0, hard_every = 0;
  ModeRules pvp, pve, coop;
  float boss_life = 0;  // part of a maze boss's health that a won round takes
  int coop_monster = 0;
};

struct ChallengerPlan {
  int id = 0, mode = 0;
  std::string name;
  int level = 0, trophies = 0, avatar = 0;  // duels take the challenger with the nearest trophies
  List<int> reward;                         // item and amount
  std::string buff;
  int card_level = 0;
  List<int> deck;
};

struct IdAndName {
  int id = 0;
  std::string name;
};

}  // namespace content

RECORD(content::StagePlan, difficulty, level, gold, pack, rounds)
RECORD(content::MazePlan, id, name, boss, map, stages)
RECORD(content::CoopPlan, id, map, gold, level, boss, waves)
RECORD(content::ModeRules, base, more, unit, soul, setup, card, points, pawn)
RECORD(content::RoundRules, rounds, hard_every, pvp, pve, coop, boss_life, coop_monster)
RECORD(content::ChallengerPlan, id, mode, name, level, trophies, avatar, reward, buff, card_level, deck)
RECORD(content::IdAndName, id, name)

namespace content {
namespace {

constexpr int MaxLevel = 15;

// Ids by the names that descriptions use.
class Ids {
 public:
  explicit Ids(const std::string& path) {
    for (const auto& plan : engine::FromJson<List<IdAndName>>(ReadText(path))) ids_[plan.name] = plan.id;
  }
  int operator[](const std::string& name) const {
    const auto found = ids_.find(name);
    return found == ids_.end() ? throw std::runtime_error("nothing is called " + name) : found->second;
  }

 private:
  std::map<std::string, int> ids_;
};

TBL::BATTLEROUNDDATA MakeRound(int id, const std::string& monsters, int level, int gold, const Ids& ids) {
  TBL::BATTLEROUNDDATA round;
  round.Round = id;
  round.RewardID = 1;
  round.RewardAmount = gold;
  std::istringstream words(monsters);
  for (std::string word; words >> word;) {
    const auto number = [&](char mark) {
      const size_t position = word.find(mark);
      return position == word.npos ? 1 : word[position + 1] - '0';
    };
    const int monster = ids[word.substr(0, word.find_first_of("^*"))];
    for (int count = number('*'); count > 0; --count) {
      round.Monster_ID.push_back(monster);
      round.Grade.push_back(number('^'));
      round.Level.push_back(std::min(level, MaxLevel));
    }
  }
  return round;
}

void AddMazes(const std::string& folder, const Ids& ids, Rows& rows) {
  List<TBL::MAZETHEMEDATA> themes;
  List<TBL::MAZEMAPDATA> maps;
  List<TBL::MAZEREWARDDATA> rewards;
  List<TBL::BATTLEROUNDDATA> rounds;
  for (const auto& maze : ReadDescription<List<MazePlan>>(folder + "/mazes.json")) {
    const std::string text = "Maze_" + maze.name, picture = "Picture/Maze/" + maze.name,
                      boss = "Picture/Boss/" + maze.boss;
    TBL::MAZETHEMEDATA theme;
    theme.MazeThemeID = maze.id;
    theme.MazeMapNameID = text;
    theme.ThemeBannerID = picture;
    theme.InfoTooltipID = text + "_Info";
    theme.BossName = "Monster_" + maze.boss;
    theme.BossImage = boss;
    theme.BossImageSmall = theme.BossImageHud = "Picture/Face/" + maze.boss;
    int number = 0;
    for (const auto& stage : maze.stages) {
      ++number;
      TBL::MAZEMAPDATA map;
      map.MazeID = maze.id + number;
      map.Lv = number;
      map.MazeDifficulty = stage.difficulty;
      theme.MazeID.push_back(map.MazeID);
      map.MazeLevelImage = map.MazeLevelImageOn = fmt::format("Picture/Maze/Level{}", number);
      map.MazeLevelImageOff = "Picture/Maze/LevelOff";
      map.MazeStageImageColorOn = picture + "Stage";
      map.MazeStageImageColorOff = "Picture/Maze/StageOff";
      map.MazeName = fmt::format("{}_{}", text, number);
      map.MazeComment = map.MazeName + "_Text";
      map.MazeBossID = ids[maze.boss];
      map.MazeRewardID = {1, stage.pack};  // gold and the pack
      const auto recommended = [&](int more) { return std::min(stage.level + more, MaxLevel); };
      map.MazeRecommendCardLvC = recommended(0);
      map.MazeRecommendCardLvR = recommended(1);
      map.MazeRecommendCardLvSR = recommended(3);
      map.MazeRecommendCardLvSSR = recommended(5);
      map.RewardID = map.MazeID;
      map.CommonID = maze.map;
      map.MaxRound = static_cast<int>(stage.rounds.size());
      map.MazeImageOn = boss;
      map.MazeImageOff = "Picture/Maze/BossOff";
      rewards.push_back({map.MazeID, stage.difficulty, map.MaxRound, stage.pack, 1, 0});
      for (const auto& monsters : stage.rounds) {
        const int id = map.MazeID * 100 + static_cast<int>(map.RoundDataID.size()) + 1;
        rounds.push_back(MakeRound(id, monsters, stage.level, stage.gold, ids));
        map.RoundDataID.push_back(id);
        for (const int monster : rounds.back().Monster_ID)
          if (!std::ranges::count(map.MazeMobID, monster) && monster != map.MazeBossID)
            map.MazeMobID.push_back(monster);
      }
      map.MazeMobID_End = map.MazeMobID;
      map.MazeMobID_End.push_back(map.MazeBossID);
      maps.push_back(map);
    }
    themes.push_back(theme);
  }
  rows.Add("MAZETHEMEDATA", themes);
  rows.Add("MAZEMAPDATA", maps);
  rows.Add("MAZEREWARDDATA", rewards);
  rows.Add("BATTLEROUNDDATA", rounds);
}

void AddCoops(const std::string& folder, const Ids& ids, Rows& rows) {
  constexpr int Theme = 100;  // row of COOPTHEMEDATA that all accounts play
  List<TBL::COOPMAPDATA> maps;
  List<TBL::BATTLEROUNDDATA> rounds;
  for (const auto& coop : ReadDescription<List<CoopPlan>>(folder + "/coops.json")) {
    TBL::COOPMAPDATA map;
    map.CoopMapID = coop.id;
    map.CoopThemeID = Theme;
    map.MaxRound = static_cast<int>(coop.waves.size()) * 3;
    for (int number = 1; number <= map.MaxRound; ++number) {
      const auto& wave = coop.waves[(number - 1) / 3];
      map.RoundDataID.push_back(coop.id * 100 + number);
      const int level = coop.level + (number - 1) / 3;
      rounds.push_back(MakeRound(map.RoundDataID.back(), wave[number % 3 == 0], level, coop.gold, ids));
    }
    maps.push_back(map);
  }
  rows.Add("COOPMAPDATA", maps);
  rows.Add("BATTLEROUNDDATA", rounds);
}

void AddRoundRules(const std::string& folder, Rows& rows) {
  const auto rules = ReadDescription<RoundRules>(folder + "/round_rules.json");
  List<TBL::BATTLEROUNDRESULTDATA> rounds;
  for (int number = 1; number <= rules.rounds; ++number) {
    const auto life = [&](const ModeRules& mode) {
      return static_cast<int>(mode.base + mode.more * static_cast<float>(number - 1));
    };
    const ModeRules &pvp = rules.pvp, &pve = rules.pve, &coop = rules.coop;
    TBL::BATTLEROUNDRESULTDATA round;
    round.Round = number;
    round.PVP_BattleRound = round.PVE_BattleRound = round.COOP_BattleRound = number % rules.hard_every == 0;
    round.PVP_LifeDamagePerUnit = pvp.unit;
    round.PVP_BaseLifeDamage = life(pvp);
    round.PVP_LifeDamagePerSoul = pvp.soul;
    round.PVP_CardSetupTime = pvp.setup;
    round.PVP_SoulPointPerCard = pvp.card;
    round.PVP_BaseSoulPoint = pvp.points;
    round.PVP_SoulPointPerPawn = pvp.pawn;
    round.PVE_LifeDamagePerUnit = pve.unit;
    round.PVE_BossLifeDamage = rules.boss_life;
    round.PVE_BaseLifeDamage = life(pve);
    round.PVE_LifeDamagePerSoul = pve.soul;
    round.PVE_CardSetupTime = pve.setup;
    round.PVE_SoulPointPerCard = pve.card;
    round.PVE_BaseSoulPoint = pve.points;
    round.PVE_SoulPointPerPawn = pve.pawn;
    round.COOP_LifeDamagePerUnit = coop.unit;
    round.COOP_BaseLifeDamage = life(coop);
    round.COOP_LifeDamagePerSoul = coop.soul;
    round.COOP_CardSetupTime = coop.setup;
    round.COOP_SoulPointPerCard = coop.card;
    round.COOP_BaseSoulPoint = coop.points;
    round.COOP_SoulPointPerPawn = coop.pawn;
    round.COOP_SoulPointMonster = rules.coop_monster;
    rounds.push_back(round);
  }
  rows.Add("BATTLEROUNDRESULTDATA", rounds);
}

void AddChallengers(const std::string& folder, Rows& rows) {
  const Ids buffs(folder + "/buffs.json");
  List<TBL::EVENTMODEAIDATA> levels;
  for (const auto& plan : ReadDescription<List<ChallengerPlan>>(folder + "/challengers.json")) {
    TBL::EVENTMODEAIDATA level;
    level.EventAI_ID = plan.id;
    level.EventData_ID = plan.mode;
    level.EventAI_Name = plan.name;
    level.EventAI_Level = plan.level;
    level.EventAI_Trophy = plan.trophies;
    level.EventAI_AVTID = plan.avatar;
    level.EventAI_Map = 1;
    level.EventAI_RewardID = plan.reward[0];
    level.EventAI_RewardAmount = plan.reward[1];
    level.EventAIBuffID = {buffs[plan.buff]};
    level.EventAIBuffText = "Buff_" + plan.buff;
    int* const deck_slots[][2] = {{&level.AI_DeckCard0, &level.AI_DeckCardLv0},
        {&level.AI_DeckCard1, &level.AI_DeckCardLv1}, {&level.AI_DeckCard2, &level.AI_DeckCardLv2},
        {&level.AI_DeckCard3, &level.AI_DeckCardLv3}, {&level.AI_DeckCard4, &level.AI_DeckCardLv4},
        {&level.AI_DeckCard5, &level.AI_DeckCardLv5}, {&level.AI_DeckCard6, &level.AI_DeckCardLv6},
        {&level.AI_DeckCard7, &level.AI_DeckCardLv7}};
    for (size_t i = 0; i < std::size(deck_slots); ++i) {
      *deck_slots[i][0] = plan.deck[i];
      *deck_slots[i][1] = plan.card_level;
    }
    levels.push_back(level);
  }
  rows.Add("EVENTMODEAIDATA", levels);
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
