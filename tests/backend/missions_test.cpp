#include "backend/game/missions.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "backend/game/game_data.h"
#include "backend/game/new_account.h"
#include "backend/game/progress.h"
#include "backend/game/rewards.h"
#include "backend/program.h"
#include "protocol/enums.h"
#include "tables/mission_tables.h"

using backend::GuideMission, backend::SubMission;

// When the tables of missions change between two runs of the server, players keep their progress, get no reward twice
// and don't get stuck.
TEST(GuideMissions, ProgressIsKeptWhenTheTablesChange) {
  TBL::CHAPTERMISSIONDATA_TABLE::LoadFromJson(
      R"([{"ChapterID": 1, "MissionGroup": [1, 3]}, {"ChapterID": 2, "MissionGroup": [5]}])");
  TBL::MISSIONDATA_TABLE::LoadFromJson(R"([{"MissionID": 1, "SubMissionGroup": [11, 12, 13]},
      {"MissionID": 3, "SubMissionGroup": [31, 32]}, {"MissionID": 5, "SubMissionGroup": [51]}])");
  TBL::SUBMISSIONDATA_TABLE::LoadFromJson(
      R"([{"SubMissionID": 11, "ShowGaugeBar": true, "MissionCount": 5}, {"SubMissionID": 12}, {"SubMissionID": 13},
      {"SubMissionID": 31}, {"SubMissionID": 32}, {"SubMissionID": 51}])");
  const auto done = [](int step) { return SubMission{step, 1, true}; };
  const auto begun = [](int step) { return SubMission{step, 0, false}; };
  const struct {
    const char* situation;
    GuideMission before;
    const char* after;  // the expected chapter and mission, and the steps up to the current one
  } cases[] = {
      {"nothing changed", {1, 1, {done(11), begun(12)}}, "chapter 1, mission 1: 11 done, 12"},
      {"the current step was removed", {1, 1, {done(11), begun(10)}}, "chapter 1, mission 1: 11 done, 12"},
      {"a step was added after the current one", {1, 3, {done(31)}}, "chapter 1, mission 3: 31 done, 32"},
      {"a step was added before the current one", {1, 1, {done(11), begun(13)}},
          "chapter 1, mission 1: 11 done, 12 done, 13"},
      {"the current mission was removed", {1, 4, {done(41), begun(42)}}, "chapter 2, mission 5: 51"},
      {"the last mission was removed, before it was done", {3, 6, {done(61), begun(62)}},
          "chapter 2, mission 5: 51 done, all clear"},
      {"the last mission was removed, after all were done", {3, 6, {done(61)}, true},
          "chapter 2, mission 5: 51 done, all clear"},
      {"a mission was added after all were done", {1, 3, {done(31), done(32)}, true}, "chapter 2, mission 5: 51"},
      {"the player is new", {}, "chapter 1, mission 1: 11"},
  };
  for (const auto& [situation, before, after] : cases) {
    GuideMission mission = before;
    AdaptToTables(mission);
    std::string text = fmt::format("chapter {}, mission {}:", mission.chapter, mission.id);
    for (const SubMission& step : mission.subs) {
      EXPECT_TRUE(&step == &mission.subs.back() || IsDone(step)) << situation;
      text += fmt::format("{} {}{}", &step == &mission.subs[0] ? "" : ",", step.id, step.rewarded ? " done" : "");
    }
    EXPECT_EQ(text + (mission.all_clear ? ", all clear" : ""), after) << situation;
  }
}

struct MissionProgress : testing::Test {
  static constexpr int Doing = static_cast<int>(NetworkVeltrane::QuestState::Doing);
  backend::Account account;
  std::int64_t now = 0;

  void SetUp() override {
    backend::LoadTables(backend::BesideProgram("content/patch"));
    now = backend::StartOfDay("2027-02-01");
    backend::FillNewAccount(account, now, backend::TutorialDone);
  }
  // Makes `step` the current step of the guide mission, updates the account, and returns whether the step is now done.
  bool StartStepAndCheckDone(int step) {
    account.guide_mission.subs = {{step, 0, false}};
    backend::UpdateProgress(account, nullptr);
    return IsDone(account.guide_mission.subs[0]);
  }
};

TEST_F(MissionProgress, ACardPackInARewardCountsAsOpenedExactlyOnce) {
  constexpr int OpenTwoPacks = 5, OpenAPack = 102, Pack = 9001000;
  account.quests.slots = {{OpenTwoPacks, Doing, 0}};
  EXPECT_FALSE(StartStepAndCheckDone(OpenAPack));
  backend::Give(account, {{Pack, 1}}, now);
  EXPECT_TRUE(StartStepAndCheckDone(OpenAPack));
  EXPECT_FALSE(StartStepAndCheckDone(OpenAPack));
  EXPECT_EQ(account.quests.slots[0].count, 1);
}

TEST_F(MissionProgress, MazeStagesClearedEarlierCountForMissionStepsButNotForQuests) {
  constexpr int ClearAnyMaze = 8;
  account.quests.slots = {{ClearAnyMaze, Doing, 0}};
  account.mazes = {{100, 102}, {200, 201}};  // {theme, last cleared stage}; the earlier stage 101 is cleared, too
  // The id of each step, and whether the step is expected to be done as soon as it starts.
  const std::pair<int, bool> cases[] = {
      {301, true},   // asks for stage 101
      {304, true},   // asks for stage 102
      {504, false},  // asks for stage 103
      {604, true},   // asks for stage 201
      {804, false},  // asks for stage 205
  };
  for (const auto& [step, is_done] : cases) EXPECT_EQ(StartStepAndCheckDone(step), is_done) << step;
  EXPECT_EQ(account.quests.slots[0].count, 0) << "stages that were cleared before the quest began must not count";
}
