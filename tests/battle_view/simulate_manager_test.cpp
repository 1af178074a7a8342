#include "battle_view/simulate_manager.h"

#include <set>

#include <fmt/format.h>
#include <gmock/gmock.h>

#include "battle/battle_trap.h"
#include "battle_view/simulator_panel.h"
#include "core/device_config_manager.h"
#include "engine/letters.h"
#include "protocol/battle_character_generated.h"
#include "protocol/battle_round_generated.h"
#include "tables/simulation_tables.h"
#include "tests/battle/simulation.h"
#include "tests/content.h"
#include "tests/support.h"

using namespace NetworkVeltrane;

struct Simulator : testing::Test {
  const tests::Folder folder;

  void SetUp() override { DeviceConfigManager::Instance().SetString("AutoSimulateResultSavePath", folder.At("")); }
  void TearDown() override { DeviceConfigManager::Instance().DeleteKey("AutoSimulateResultSavePath"); }

  // Plans rows 1 to 3 with two, one and three battles.
  static void PlanSeries() {
    using Series = TBL::AUTOBATTLESIMULATEDATA_TABLE;
    Series::Clear();
    for (const auto& [id, count] : {std::pair(1, 2), std::pair(2, 0), std::pair(3, 3)})
      Series::LoadFromJson(fmt::format(
          R"([{{"ID": {}, "RedTeamList": [1, 2], "RedTeamPositionList": [17, 16], "BlueTeamList": [3, 4],
               "BlueTeamPositionList": [22, 23], "RoundCount": {}, "RoundLimitPlayTime": 60}}])",
          id, count));
  }
  static void Run(const SimulateManager& simulator, float seconds = 1000) {
    for (float time = 0; time < seconds && simulator.IsPlayAutoBattleSimulate; time += 0.02f) engine::RunFrame(0.02f);
  }

  // The text of the only file in the folder.
  std::string Written() const {
    std::ifstream file(std::filesystem::directory_iterator(folder.At(""))->path(), std::ios::binary);
    std::u16string text;
    for (char unit[2]; file.read(unit, 2);)
      text += static_cast<char16_t>(static_cast<unsigned char>(unit[0]) | static_cast<unsigned char>(unit[1]) << 8);
    return engine::FromUtf16(text);
  }
  size_t Files() const {
    return static_cast<size_t>(std::distance(std::filesystem::directory_iterator(folder.At("")), {}));
  }
};

TEST_F(Simulator, WritesHowASeriesEndedAndRepeatsItFromTheSameSeed) {
  std::string first;
  for (int run = 0; run < 2; ++run) {
    const tests::Simulation simulation;
    PlanSeries();
    simulation.simulator->StartAutoBattleSimulate();
    Run(*simulation.simulator);
    ASSERT_EQ(Files(), 1u);
    const std::string written = Written();
    int id = 0, total = 0, red = 0, blue = 0, draw = 0, read = 0, length = 0;
    ASSERT_TRUE(written.starts_with("\uFEFF"));
    for (const char* at = written.c_str() + 3; *at; at += length) {
      ASSERT_EQ(std::sscanf(at, "AS_ID[%d]\tTotalRound[%d]\tRedWin[%d]\tBlueWin[%d]\tDraw[%d]\n%n", &id, &total, &red,
                    &blue, &draw, &length),
          5);
      EXPECT_EQ(id, ++read);
      EXPECT_EQ(total, id == 1 ? 2 : id == 2 ? 1 : 3);  // a row without a count plays once
      EXPECT_EQ(red + blue + draw, total);
    }
    EXPECT_EQ(read, 3);
    if (run == 1) EXPECT_EQ(written, first);
    first = written;
    std::filesystem::remove(std::filesystem::directory_iterator(folder.At(""))->path());
  }
}

TEST_F(Simulator, StopsAtOnceAndKeepsWhatItCouldNotWrite) {
  const tests::Simulation simulation;
  SimulateManager& simulator = *simulation.simulator;
  PlanSeries();
  simulator.StartAutoBattleSimulate();
  simulator.ResetAutoBattleSimulate();
  simulator.StartSimulate();
  const size_t units = simulator.m_listCharacterInfo.size();
  simulator.StartSimulate();  // it has begun already
  EXPECT_EQ(simulator.m_listCharacterInfo.size(), units);
  simulator.ResetAutoBattleSimulate();
  tests::Frames(5, 1);
  EXPECT_TRUE(simulator.m_listCharacterInfo.empty());
  EXPECT_EQ(simulator.m_eCurrentBattleState, BattleGameState::None);
  EXPECT_EQ(Files(), 0u);

  simulator.AutoSimulateResultSavePath = folder.At("missing");
  simulator.StartAutoBattleSimulate();
  Run(simulator, 400);
  EXPECT_EQ(simulator.DicAutoSimulateRecordInfo.size(), 3u);
  simulator.ResetAutoBattleSimulate();
  EXPECT_TRUE(simulator.DicAutoSimulateRecordInfo.empty());
}

TEST_F(Simulator, ShowsOnlyThoseWhoFight) {
  const tests::PackedContent content;
  engine::Scenes::Load("scene_empty");
  auto& simulator = engine::Scenes::Active().AddChild("Simulator").Add<SimulateManager>();
  engine::RunFrame(0);
  ASSERT_FALSE(simulator.m_RedTeamInfos.empty());
  simulator.StartSimulate();
  int seen = 0;
  SceneObject::Root().EachInChildren<BattleCharacter>([&](BattleCharacter& unit) { seen += unit.object().Shown(); });
  EXPECT_EQ(seen, std::ssize(simulator.m_listCharacterInfo));
  engine::Scenes::Load("scene_empty");
}

// Uses the simulator's own scene as a designer does.
TEST_F(Simulator, FightsWithTheTeamsThatWerePutOnTheField) {
  const tests::PackedContent content;
  PackedContent::Open("Simulator");
  ASSERT_TRUE(engine::Scenes::Load("Simulator"));
  tests::Frames(3);
  const SimulatorPanel& panel = *SceneObject::Root().GetInChildren<SimulatorPanel>();
  const SimulateManager& simulator = *panel.Simulator;
  const auto tap = [](const SceneObject& widget) {
    engine::Input::Tap(widget);
    tests::Frames(2);
  };
  const auto tap_cell = [&](int cell) { tap(*panel.Cells->children()[1 + cell]); };
  tap(*panel.object().Find("Bottom/Clear"));
  constexpr int Tumble = 1008000;
  panel.CardPicker->Set(
      static_cast<int>(std::ranges::find(simulator.m_ArrCardInfo_ID, Tumble) - simulator.m_ArrCardInfo_ID.begin()));
  panel.Grade->Set(2);
  for (const int cell : {17, 22, 23, 23}) tap_cell(cell);  // a second touch removes the unit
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

// Collects from the events of fights what was used in them.
struct Used {
  std::set<int> skills, traps;  // ids of cards
  std::set<E_BUFFTYPE> buffs;

  void Hear(const Packet& event) {
    if (const auto given = event.Read<S2C_Battle_Zone_Character_TakeBuff>()) {
      if (given->Take()) buffs.insert(TBL::BUFFDATA_TABLE::FindById(given->BuffID())->BuffType);
    } else if (const auto skill = event.Read<S2C_Battle_Zone_Character_SkillPlay>()) {
      skills.insert(Battle().GetCharacter(skill->CharID())->CardID);
    } else if (const auto change = event.Read<S2C_Battle_Zone_ChangeState_BattleTrap>()) {
      for (const auto& trap : Battle().m_BattleTrapInfoList)
        if (trap->m_iTrapID == change->TrapID() && change->TrapState() == BattleTrapStateType::Active)
          traps.insert(trap->m_iTableID);
    }
  }
};

// Random teams of three characters or monsters, some with a keepsake, some with a trap.
TEST_F(Simulator, FightsWithAllCardsAndNobodyStandsStill) {
  constexpr int Fights = 400;
  constexpr float Patience = 20;
  const tests::Simulation simulation;
  SimulateManager& battle = *simulation.simulator;
  const List<int> units = tests::CardsOf({E_CARDTYPE::Character, E_CARDTYPE::Monster});
  const List<int> traps = tests::CardsOf({E_CARDTYPE::Trap}), keepsakes = tests::CardsOf({E_CARDTYPE::Support});
  TBL::BATTLESIMULATESUPPORTDATA_TABLE::Clear();
  for (const int card : keepsakes)
    TBL::BATTLESIMULATESUPPORTDATA_TABLE::LoadFromJson(
        fmt::format(R"([{{"ID": {0}, "CardID": {0}, "Grade": 1, "Level": 1}}])", card));

  Used used;
  battle.OnTold = {&battle, [&used](const Packet& event) { used.Hear(event); }};
  const auto team = [&] {
    tests::Team members = tests::Placed({tests::Any(units), tests::Any(units), tests::Any(units)});
    if (tests::Any(2)) members[0].m_strSupportList = std::to_string(tests::Any(keepsakes));
    if (tests::Any(3) == 0)
      members.push_back(
          {.m_iID = tests::Any(traps), .m_iGrade = 1, .m_iLevel = 1, .m_iPositionIndex = 20 + tests::Any(5)});
    return members;
  };
  for (int fight = 0; fight < Fights; ++fight) {
    int health = 0;
    float since = 0;
    simulation.Fight(team(), tests::Opposite(team()), [&] {
      int now = 0;
      for (const Ref<BattleCharacter>& unit : battle.m_listCharacterInfo) now += unit->HP + unit->ShieldHP;
      if (std::exchange(health, now) != now) since = battle.fBattlePlayTime;
      EXPECT_LT(battle.fBattlePlayTime - since, Patience) << "fight " << fight;
    });
  }
  battle.OnTold = nullptr;

  EXPECT_EQ(used.traps.size(), traps.size());
  std::set<int> with_skill;
  for (const int card : units)
    if (TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(card, 1))->MaxSp > 0) with_skill.insert(card);
  EXPECT_EQ(used.skills, with_skill);
  for (const auto& buff : TBL::BUFFDATA_TABLE::RowsRef()) EXPECT_TRUE(used.buffs.contains(buff->BuffType)) << buff->ID;
}
