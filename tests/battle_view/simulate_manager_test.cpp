#include "battle_view/simulate_manager.h"

#include <set>

#include <fmt/format.h>
#include <gmock/gmock.h>

#include "battle/battle_trap.h"
#include "battle_view/simulator_panel.h"
#include "core/device_config_manager.h"
#include "engine/unicode.h"
#include "protocol/battle_character_generated.h"
#include "protocol/battle_round_generated.h"
#include "tables/simulation_tables.h"
#include "tests/battle/simulation.h"
#include "tests/content.h"
#include "tests/support.h"

using namespace NetworkVeltrane;

struct Simulator : testing::Test {
  const tests::TemporaryFolder folder;

  void SetUp() override { DeviceConfigManager::Instance().SetString("AutoSimulateResultSavePath", folder.At("")); }
  void TearDown() override { DeviceConfigManager::Instance().DeleteKey("AutoSimulateResultSavePath"); }

  // Fills AUTOBATTLESIMULATEDATA with three rows, for two, one and three battles.
  static void FillSeriesTable() {
    using Series = TBL::AUTOBATTLESIMULATEDATA_TABLE;
    Series::Clear();
    // A `count` of 0 also means one battle.
    for (const auto& [id, count] : {std::pair(1, 2), std::pair(2, 0), std::pair(3, 3)})
      Series::LoadFromJson(fmt::format(
          R"([{{"ID": {}, "RedTeamList": [1, 2], "RedTeamPositionList": [17, 16], "BlueTeamList": [3, 4],
               "BlueTeamPositionList": [22, 23], "RoundCount": {}, "RoundLimitPlayTime": 60}}])",
          id, count));
  }
  // Runs the game until the series of battles has ended, but for at most `seconds` of game time.
  static void RunSeries(const SimulateManager& simulator, float seconds = 1000) {
    for (float time = 0; time < seconds && simulator.IsPlayAutoBattleSimulate; time += 0.02f) engine::RunFrame(0.02f);
  }

  // Returns the text of the only file in the folder. The simulator writes UTF-16, with the low byte of each unit first.
  std::string ReadResults() const {
    std::ifstream file(std::filesystem::directory_iterator(folder.At(""))->path(), std::ios::binary);
    std::u16string text;
    for (char unit[2]; file.read(unit, 2);)
      text += static_cast<char16_t>(static_cast<unsigned char>(unit[0]) | static_cast<unsigned char>(unit[1]) << 8);
    return engine::FromUtf16(text);
  }
  size_t CountFiles() const {
    return static_cast<size_t>(std::distance(std::filesystem::directory_iterator(folder.At("")), {}));
  }
};

TEST_F(Simulator, WritesTheSameResultsInEachRunOfASeries) {
  std::string first;
  for (int run = 0; run < 2; ++run) {
    const tests::Simulation simulation;
    FillSeriesTable();
    simulation.simulator->StartAutoBattleSimulate();
    RunSeries(*simulation.simulator);
    ASSERT_EQ(CountFiles(), 1u);
    const std::string written = ReadResults();
    int id = 0, total = 0, red = 0, blue = 0, draw = 0, line_count = 0, line_length = 0;
    ASSERT_TRUE(written.starts_with("\uFEFF"));
    for (const char* line = written.c_str() + 3; *line; line += line_length) {  // + 3 skips the byte order mark
      ASSERT_EQ(std::sscanf(line, "AS_ID[%d]\tTotalRound[%d]\tRedWin[%d]\tBlueWin[%d]\tDraw[%d]\n%n", &id, &total, &red,
                    &blue, &draw, &line_length),
          5);
      EXPECT_EQ(id, ++line_count);
      EXPECT_EQ(total, id == 1 ? 2 : id == 2 ? 1 : 3);
      EXPECT_EQ(red + blue + draw, total);
    }
    EXPECT_EQ(line_count, 3);
    if (run == 1) EXPECT_EQ(written, first);
    first = written;
    std::filesystem::remove(std::filesystem::directory_iterator(folder.At(""))->path());
  }
}

TEST_F(Simulator, AResetStopsTheBattlesAndDeletesResultsThatCouldNotBeWritten) {
  const tests::Simulation simulation;
  SimulateManager& simulator = *simulation.simulator;
  FillSeriesTable();
  simulator.StartAutoBattleSimulate();
  simulator.ResetAutoBattleSimulate();
  simulator.StartSimulate();
  const size_t units = simulator.m_listCharacterInfo.size();
  simulator.StartSimulate();  // ignored, since a battle is running
  EXPECT_EQ(simulator.m_listCharacterInfo.size(), units);
  simulator.ResetAutoBattleSimulate();
  tests::RunFrames(5, 1);
  EXPECT_TRUE(simulator.m_listCharacterInfo.empty());
  EXPECT_EQ(simulator.m_eCurrentBattleState, BattleGameState::None);
  EXPECT_EQ(CountFiles(), 0u);

  simulator.AutoSimulateResultSavePath = folder.At("missing");
  simulator.StartAutoBattleSimulate();
  RunSeries(simulator, 400);
  EXPECT_EQ(simulator.DicAutoSimulateRecordInfo.size(), 3u);
  simulator.ResetAutoBattleSimulate();
  EXPECT_TRUE(simulator.DicAutoSimulateRecordInfo.empty());
}

TEST_F(Simulator, HidesTheUnitsThatDoNotTakePartInTheFight) {
  const tests::PackedContent content;
  engine::Scenes::Load("scene_empty");
  auto& simulator = engine::Scenes::Active().AddChild("Simulator").Add<SimulateManager>();
  engine::RunFrame(0);
  ASSERT_FALSE(simulator.m_RedTeamInfos.empty());
  simulator.StartSimulate();
  int visible = 0;
  SceneObject::Root().EachInChildren<BattleCharacter>([&](BattleCharacter& unit) { visible += unit.object().Shown(); });
  EXPECT_EQ(visible, std::ssize(simulator.m_listCharacterInfo));
  engine::Scenes::Load("scene_empty");
}

TEST_F(Simulator, SupportCardsChangeTheHealthAsInOtherFights) {
  const tests::Simulation simulation;
  SimulateManager& simulator = *simulation.simulator;
  constexpr int Tumble = 1008000, PatchworkScarf = 2002000, CursedBookmark = 2007000, SecondStar = 2008000;
  TBL::BATTLESIMULATESUPPORTDATA_TABLE::Clear();
  for (const int card : {PatchworkScarf, CursedBookmark, SecondStar})
    TBL::BATTLESIMULATESUPPORTDATA_TABLE::LoadFromJson(
        fmt::format(R"([{{"ID": {0}, "CardID": {0}, "Grade": 2, "Level": 3}}])", card));
  simulator.m_RedTeamInfos = tests::PlacedOnRedSide({Tumble});
  simulator.m_RedTeamInfos[0].m_strSupportList = fmt::format("{},{},{}", PatchworkScarf, CursedBookmark, SecondStar);
  simulator.m_BlueTeamInfos = tests::MovedToBlueSide(simulator.m_RedTeamInfos);
  simulator.StartSimulate();
  ASSERT_EQ(simulator.m_listCharacterInfo.size(), 2u);
  for (const Ref<BattleCharacter>& unit : simulator.m_listCharacterInfo)
    EXPECT_EQ(unit->MaxHP, static_cast<int>(unit->GetCharacterStatValue(CharacterStat::MaxHP)));
}

// Game designers try out fights in the scene "Simulator". This test places units and starts a fight with the buttons of
// that scene.
TEST_F(Simulator, FightsWithTheTeamsThatTheDesignerPlaced) {
  const tests::PackedContent content;
  PackedContent::OpenBundlesOfScene("Simulator");
  ASSERT_TRUE(engine::Scenes::Load("Simulator"));
  tests::RunFrames(3);
  const SimulatorPanel& panel = *SceneObject::Root().GetInChildren<SimulatorPanel>();
  const SimulateManager& simulator = *panel.Simulator;
  const auto tap = [](const SceneObject& widget) {
    engine::Input::Tap(widget);
    tests::RunFrames(2);
  };
  // Child 0 is the hidden cell from which the others are copied.
  const auto tap_cell = [&](int cell) { tap(*panel.Cells->children()[1 + cell]); };
  tap(*panel.object().Find("Bottom/Clear"));
  constexpr int Tumble = 1008000;
  panel.CardPicker->Set(
      static_cast<int>(std::ranges::find(simulator.m_ArrCardInfo_ID, Tumble) - simulator.m_ArrCardInfo_ID.begin()));
  panel.Grade->Set(2);                                     // the third entry: grade 3
  for (const int cell : {17, 22, 23, 23}) tap_cell(cell);  // the second tap on 23 removes the unit again
  tap(*panel.object().Find("Bottom/Fight"));
  List<std::string> units;
  for (const Ref<BattleCharacter>& unit : simulator.m_listCharacterInfo)
    units.push_back(fmt::format("{} of grade {} at {}{}", unit->CardID, unit->CardGrade, unit->CurrentGridIndex,
        unit->Enemy ? ", an enemy" : ""));
  EXPECT_THAT(units, testing::UnorderedElementsAre("1008000 of grade 3 at 17", "1008000 of grade 3 at 22, an enemy"));
  EXPECT_FALSE(panel.Cells->active());
  tap(*panel.object().Find("Bottom/Reset"));
  EXPECT_TRUE(panel.Cells->active());
  engine::Scenes::Load("scene_empty");
}

// Collects which skills, traps and buffs were used in fights.
struct UsageCollector {
  std::set<int> skills, traps;  // ids of cards
  std::set<E_BUFFTYPE> buffs;

  void Add(const Packet& event) {
    if (const auto buff = event.Read<S2C_Battle_Zone_Character_TakeBuff>()) {
      if (buff->Take()) buffs.insert(TBL::BUFFDATA_TABLE::FindById(buff->BuffID())->BuffType);
    } else if (const auto skill = event.Read<S2C_Battle_Zone_Character_SkillPlay>()) {
      skills.insert(Battle().GetCharacter(skill->CharID())->CardID);
    } else if (const auto change = event.Read<S2C_Battle_Zone_ChangeState_BattleTrap>()) {
      for (const auto& trap : Battle().m_BattleTrapInfoList)
        if (trap->m_iTrapID == change->TrapID() && change->TrapState() == BattleTrapStateType::Active)
          traps.insert(trap->m_iTableID);
    }
  }
};

// Runs fights between random teams of three characters or monsters. In some teams, the first unit has a support card.
// Some teams have a trap.
TEST_F(Simulator, RandomFightsUseAllCardsAndBuffsAndNeverStall) {
  constexpr int Fights = 400;
  constexpr float MaxStall = 20;  // the longest allowed time without a change of any unit's health, in seconds
  const tests::Simulation simulation;
  SimulateManager& battle = *simulation.simulator;
  const List<int> units = tests::CardsOf({E_CARDTYPE::Character, E_CARDTYPE::Monster});
  const List<int> traps = tests::CardsOf({E_CARDTYPE::Trap}), supports = tests::CardsOf({E_CARDTYPE::Support});
  TBL::BATTLESIMULATESUPPORTDATA_TABLE::Clear();
  for (const int card : supports)
    TBL::BATTLESIMULATESUPPORTDATA_TABLE::LoadFromJson(
        fmt::format(R"([{{"ID": {0}, "CardID": {0}, "Grade": 1, "Level": 1}}])", card));

  UsageCollector used;
  battle.OnReport = {&battle, [&used](const Packet& event) { used.Add(event); }};
  const auto team = [&] {
    tests::Team members =
        tests::PlacedOnRedSide({tests::RandomCard(units), tests::RandomCard(units), tests::RandomCard(units)});
    if (tests::RandomIndex(2)) members[0].m_strSupportList = std::to_string(tests::RandomCard(supports));
    if (tests::RandomIndex(3) == 0)
      members.push_back({.m_iID = tests::RandomCard(traps),
          .m_iGrade = 1,
          .m_iLevel = 1,
          .m_iPositionIndex = 20 + tests::RandomIndex(5)});  // a cell in the enemy's front row
    return members;
  };
  for (int fight = 0; fight < Fights; ++fight) {
    int health = 0;
    float last_change = 0;
    simulation.Fight(team(), tests::MovedToBlueSide(team()), [&] {
      int current_health = 0;
      for (const Ref<BattleCharacter>& unit : battle.m_listCharacterInfo) current_health += unit->HP + unit->ShieldHP;
      if (std::exchange(health, current_health) != current_health) last_change = battle.fBattlePlayTime;
      EXPECT_LT(battle.fBattlePlayTime - last_change, MaxStall) << "fight " << fight;
    });
  }
  battle.OnReport = nullptr;

  EXPECT_EQ(used.traps.size(), traps.size());
  std::set<int> cards_with_skill;
  for (const int card : units)
    if (TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(card, 1))->MaxSp > 0) cards_with_skill.insert(card);
  EXPECT_EQ(used.skills, cards_with_skill);
  for (const auto& buff : TBL::BUFFDATA_TABLE::RowsRef()) EXPECT_TRUE(used.buffs.contains(buff->BuffType)) << buff->ID;
}
