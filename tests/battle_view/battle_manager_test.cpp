#include "battle_view/battle_manager.h"

#include <fmt/format.h>

#include "app/veltrane_app.h"
#include "battle/battle_character.h"
#include "battle_view/battle_game_user_info.h"
#include "engine/scenes.h"
#include "net/network_manager.h"
#include "net/packet_handler.h"
#include "protocol/battle_round_generated.h"
#include "tables/progress_tables.h"
#include "tests/support.h"
#include "ui/ui_manager.h"

using namespace NetworkVeltrane;

// These tests run without the battle's screen, and only check data.
struct BattleManagerTest : testing::Test {
  static constexpr int Me = 7, Other = 8;

  void SetUp() override {
    ASSERT_EQ(VeltraneApp::Instance().TableLoad(), "");
    PacketHandler::Instance().InitHandler();
  }
  BattleManager& BeginBattle(BattleZoneType type) {
    engine::Scenes::Load("scene_empty");
    Network().SetUAID(Me);
    Network().SetBattleZoneType(type);
    Network().BattleGameUserInfos.clear();
    for (const int uaid : {Me, Other}) {
      const auto user = std::make_shared<BattleGameUserInfo>();
      user->UserUAID = uaid;
      Network().BattleGameUserInfos.push_back(user);
    }
    Battle().InitData();
    return Battle();
  }
  void TearDown() override { UI().IsTutorial = false; }
};

TEST_F(BattleManagerTest, TheShownSoulPointsChangeByTheDifferenceInTheMessage) {
  const struct {
    int shown_points;  // -1: no points were shown yet
    int old_points, new_points;
    int expected;
  } cases[] = {{-1, 0, 72, 72}, {216, 144, 72, 144}, {100, 50, 50, 100}, {0, 72, 144, 72}};
  for (const auto& [shown_points, old_points, new_points, expected] : cases) {
    const auto user = BeginBattle(BattleZoneType::PVP_Matching).GetMyBattleUserInfo();
    user->SoulPoint = shown_points;
    EXPECT_TRUE(PacketHandler::Instance().DoAction(Build<S2C_Battle_Zone_Update_SoulPoint>(
        {.UAID = Me, .FinalSoulPoint = new_points, .ChangeValue = old_points})));
    EXPECT_EQ(user->SoulPoint, expected) << shown_points;
  }
}

TEST_F(BattleManagerTest, SoulPointsStayWithinTheGaugeAndTutorialGainsAreFixed) {
  // The gauge holds at most 360 points. In the tutorial, each gain counts as 18 points.
  const struct {
    bool is_tutorial;
    int old_points, change, expected;
  } cases[] = {{false, 300, 500, 360}, {false, 100, -400, 0}, {true, 100, 54, 118}, {true, 100, -72, 28}};
  for (const auto& [is_tutorial, old_points, change, expected] : cases) {
    BattleManager& battle = BeginBattle(BattleZoneType::PVP_Matching);
    UI().IsTutorial = is_tutorial;
    battle.GetMyBattleUserInfo()->SoulPoint = old_points;
    battle.AddBattleUserSoulPoint(Me, change, false);
    EXPECT_EQ(battle.GetMyBattleUserInfo()->SoulPoint, expected) << change;
  }
}

// In the tables, every third round is a hard one.
TEST_F(BattleManagerTest, RoundTypeAndCoopUnitLimitDependOnTheRound) {
  const struct {
    BattleZoneType type;
    int round, last_round;
    BattleRoundType expected_type;
    int unit_limit;  // units that each player may place in co-op; 0 in other battles
  } cases[] = {{BattleZoneType::PVP_Matching, 1, 21, BattleRoundType::Normal, 0},
      {BattleZoneType::PVP_Matching, 21, 21, BattleRoundType::Hard, 0},
      {BattleZoneType::PVE, 8, 8, BattleRoundType::Boss, 0},
      {BattleZoneType::Coop_Matching, 3, 30, BattleRoundType::Hard, 1},
      {BattleZoneType::Coop_Matching, 7, 30, BattleRoundType::Normal, 3},
      {BattleZoneType::Coop_Matching, 20, 20, BattleRoundType::Boss, 5}};
  for (const auto& [type, round, last_round, expected_type, unit_limit] : cases) {
    BattleManager& battle = BeginBattle(type);
    battle.m_iMaxBattleRound = last_round;
    battle.RefreshRoundInfo(round);
    EXPECT_EQ(battle.m_eCurrentRoundType, expected_type) << round;
    EXPECT_EQ(battle.CoopModeCharacterBatchCount, unit_limit) << round;
  }
}

TEST_F(BattleManagerTest, EachMasteryChangesOneStatOfTheRightUnits) {
  using enum E_MASTERYTYPE;
  const struct {
    E_MASTERYTYPE type;
    float value;  // a fraction, a number of points or a percentage, depending on the type
    CharacterStat stat;
    std::array<float, 3> expected;  // the stat of the player's unit, of a monster and of a boss
  } cases[] = {{CharacterCard_HP_UP, 0.05f, CharacterStat::MaxHP, {210, 200, 200}},
      {CharacterCard_Amor_UP, 3, CharacterStat::Amor, {203, 200, 200}},
      {MonsterDefense_Decrease, -30, CharacterStat::Amor, {200, 140, 200}},
      {BossMonsterDefense_Decrease, -30, CharacterStat::Amor, {200, 200, 140}}};
  BattleManager& battle = BeginBattle(BattleZoneType::PVE);
  for (const auto& [type, value, stat, expected] : cases) {
    const int id = 9000 + static_cast<int>(type);
    TBL::MASTERYDATA_TABLE::LoadFromJson(
        fmt::format(R"([{{"ID": {}, "MasteryType": {}}}])", id, static_cast<int>(type)));
    TBL::MASTERYDETAILDATA_TABLE::LoadFromJson(
        fmt::format(R"([{{"ID": {0}, "MasteryNo": {0}, "ApplyValue": {1}}}])", id, value));
    battle.GetMyBattleUserInfo()->MasterySkills = {id};
    for (size_t unit_type = 0; unit_type < expected.size(); ++unit_type) {
      auto& unit = engine::Scenes::Active().AddChild("unit").Add<BattleCharacter>();
      unit.AddOriginStat(stat, 200);  // the value without masteries
      const bool is_monster = unit_type > 0, is_boss = unit_type == 2;
      battle.ApplyUserMasterySkillToCharacterStat(&unit, is_monster, is_boss);
      EXPECT_NEAR(unit.GetCharacterStatValue(stat), expected[unit_type], 1e-3f) << id << " " << unit_type;
    }
  }
}

TEST_F(BattleManagerTest, MessagesOutsideABattleCreateNoBattle) {
  engine::Scenes::Load("scene_empty");
  EXPECT_TRUE(
      PacketHandler::Instance().DoAction(Build<S2C_Battle_Zone_Update_SoulPoint>({.UAID = Me, .FinalSoulPoint = 72})));
  EXPECT_TRUE(
      PacketHandler::Instance().DoAction(Build<S2C_Battle_Zone_Change_State>(BattleGameState::Wait, 1, 15.f, 0)));
  EXPECT_FALSE(BattleManager::Current());
}

TEST_F(BattleManagerTest, OnlyEqualCardsBelowTheHighestGradeCanBeCombined) {
  const int card = 1001000;
  const ::CardInfo first_grade(card, 1, 1, E_CARDTYPE::Character);
  EXPECT_TRUE(first_grade.IsEnableCombine({card, 1, /*card_level=*/9, E_CARDTYPE::Character}));
  EXPECT_FALSE(first_grade.IsEnableCombine({card, 2, 1, E_CARDTYPE::Character}));
  const int max_grade = VeltraneApp::Instance().GetGameConstantDataIntValue("MAX_CARD_GRADE");
  const ::CardInfo highest(card, max_grade, 1, E_CARDTYPE::Character);
  EXPECT_FALSE(highest.IsEnableCombine(highest));
}
