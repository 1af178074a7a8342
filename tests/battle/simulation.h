#pragma once
// Runs fights between two teams without showing them. SimulateManager, the developers' tool for balancing the game,
// calculates the fights.
#include <map>

#include "battle/battle_character.h"
#include "battle/battle_referee.h"
#include "battle/grid_manager.h"
#include "battle_view/simulate_manager.h"
#include "engine/random.h"
#include "engine/scenes.h"

namespace tests {

using Team = List<SimulateCardInfo>;

struct Outcome {
  int red = 0, blue = 0;  // surviving units
  float seconds = 0;
};

class Simulation {
 public:
  static constexpr float LongestFight = 60;  // seconds

  Ref<SimulateManager> simulator;

  explicit Simulation(std::uint64_t seed = 7) {
    engine::Random::Seed(seed);
    engine::Scenes::Load("scene_empty");
    simulator = &engine::Scenes::Active().AddChild("Simulator").Add<SimulateManager>();
    engine::RunFrame(0);
    BattleReferee::FillPools(simulator->m_ArrCardInfo_ID);
  }
  ~Simulation() { engine::Scenes::Load("scene_empty"); }

  // Runs a fight until it ends, but for at most LongestFight seconds. Calls `on_step` after each step of the fight.
  Outcome Fight(const Team& red, const Team& blue, engine::Callback<> on_step = [] {}) const {
    SimulateManager& battle = *simulator;
    battle.m_RedTeamInfos = red;
    battle.m_BlueTeamInfos = blue;
    battle.StartSimulate();
    engine::RunFrame(1);  // the fight begins after a second
    engine::RunFrame(0);
    while (!battle.m_bEnablePVEAIProcessRoundEnd && battle.fBattlePlayTime < LongestFight) {
      engine::RunFrame(engine::Clock::FixedStep);
      on_step();
    }
    const auto [red_left, blue_left] = battle.GetLiveCharacterCount();
    const Outcome outcome{red_left, blue_left, battle.fBattlePlayTime};
    battle.ResetSimulate();
    return outcome;
  }
};

inline int RandomIndex(int count) { return engine::Random::Range(0, count); }
inline int RandomCard(const List<int>& cards) { return cards[RandomIndex(static_cast<int>(cards.size()))]; }

// Places the cards on the red side as players do: units that can only hit adjacent cells stand in the front row, all
// others in random rows behind it.
inline Team PlacedOnRedSide(const List<int>& cards, int grade = 1, int level = 1) {
  const GridManager& grid = GridManager::Instance();
  Team team;
  for (const int card : cards) {
    const auto grade_data = TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(card, grade));
    const int front_row = grid.Rows / 2 - 1;
    const int board_row = grade_data && grade_data->Range <= 1 ? front_row : RandomIndex(front_row);
    int cell = -1;
    do cell = grid.GetGridIndex(board_row, RandomIndex(grid.Columns));
    while (std::ranges::count(team, cell, &SimulateCardInfo::m_iPositionIndex));
    team.push_back({.m_iID = card,
        .m_iGrade = grade,
        .m_iLevel = level,
        .m_iPositionIndex = cell,
        .m_eTeamType = BattleTeamType::Red});
  }
  return team;
}

// Moves a team from the red side to the blue side, and turns its formation by 180 degrees.
inline Team MovedToBlueSide(Team team) {
  for (SimulateCardInfo& card : team) {
    card.m_iPositionIndex = GridManager::Instance().MaxTileCount() - 1 - card.m_iPositionIndex;
    card.m_eTeamType = BattleTeamType::Blue;
  }
  return team;
}

inline List<int> CardsOf(std::initializer_list<E_CARDTYPE> types) {
  List<int> cards;
  for (const auto& card : TBL::CARDDATA_TABLE::RowsRef())
    if (std::ranges::count(types, card->CardType)) cards.push_back(card->CardID);
  return cards;
}

}  // namespace tests
