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

// The data that BattleManager keeps, without a screen.
struct BattleManagerTest : testing::Test {
  static constexpr int Me = 7, Other = 8;

  void SetUp() override {
    ASSERT_EQ(VeltraneApp::Instance().TableLoad(), "");
    PacketHandler::Instance().InitHandler();
  }
  BattleManager& Begin(BattleZoneType type) {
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

TEST_F(BattleManagerTest, SoulPointsFollowTheServersChanges) {
  const struct {
    int held, before, after, expected;
  } cases[] = {{-1, 0, 72, 72}, {216, 144, 72, 144}, {100, 50, 50, 100}, {0, 72, 144, 72}};
  for (const auto& [held, before, after, expected] : cases) {
    const auto user = Begin(BattleZoneType::PVP_Matching).GetMyBattleUserInfo();
    user->SoulPoint = held;
    EXPECT_TRUE(PacketHandler::Instance().DoAction(Build<S2C_Battle_Zone_Update_SoulPoint>(Me, after, before, 0, 0)));
    EXPECT_EQ(user->SoulPoint, expected) << held;
  }
}

TEST_F(BattleManagerTest, GainsStayWithinTheGaugeAndPricesArePaidInTheTutorialToo) {
  const struct {
    bool tutorial;
    int held, change, expected;
  } cases[] = {{false, 300, 500, 360}, {false, 100, -400, 0}, {true, 100, 54, 118}, {true, 100, -72, 28}};
  for (const auto& [tutorial, held, change, expected] : cases) {
    BattleManager& battle = Begin(BattleZoneType::PVP_Matching);
    UI().IsTutorial = tutorial;
    battle.GetMyBattleUserInfo()->SoulPoint = held;
    battle.AddBattleUserSoulPoint(Me, change, false);
    EXPECT_EQ(battle.GetMyBattleUserInfo()->SoulPoint, expected) << change;
  }
}

TEST_F(BattleManagerTest, RoundsAreHardOrLastAndTwoPlaceMoreUnitsOverTime) {
  const struct {
    BattleZoneType type;
    int round, last;
    BattleRoundType kind;
    int units;
  } cases[] = {{BattleZoneType::PVP_Matching, 1, 21, BattleRoundType::Normal, 0},
      {BattleZoneType::PVP_Matching, 21, 21, BattleRoundType::Hard, 0},
      {BattleZoneType::PVE, 8, 8, BattleRoundType::Boss, 0},
      {BattleZoneType::Coop_Matching, 3, 30, BattleRoundType::Hard, 1},
      {BattleZoneType::Coop_Matching, 7, 30, BattleRoundType::Normal, 3},
      {BattleZoneType::Coop_Matching, 20, 20, BattleRoundType::Boss, 5}};
  for (const auto& [type, round, last, kind, units] : cases) {
    BattleManager& battle = Begin(type);
    battle.m_iMaxBattleRound = last;
    battle.RefreshRoundInfo(round);
    EXPECT_EQ(battle.m_eCurrentRoundType, kind) << round;
    EXPECT_EQ(battle.CoopModeCharacterBatchCount, units) << round;
  }
}

TEST_F(BattleManagerTest, MasteriesRaiseWhatTheyTell) {
  using enum E_MASTERYTYPE;
  const struct {
    E_MASTERYTYPE type;
    float value;
    CharacterStat stat;
    std::array<float, 3> expected;  // The stat of the player's unit, a monster and a boss, which is 200 before.
  } cases[] = {{CharacterCard_HP_UP, 0.05f, CharacterStat::MaxHP, {210, 200, 200}},
      {CharacterCard_Amor_UP, 3, CharacterStat::Amor, {203, 200, 200}},
      {MonsterDefense_Decrease, -30, CharacterStat::Amor, {200, 140, 200}},
      {BossMonsterDefense_Decrease, -30, CharacterStat::Amor, {200, 200, 140}}};
  BattleManager& battle = Begin(BattleZoneType::PVE);
  for (const auto& [type, value, stat, expected] : cases) {
    const int id = 9000 + static_cast<int>(type);
    TBL::MASTERYDATA_TABLE::LoadFromJson(
        fmt::format(R"([{{"ID": {}, "MasteryType": {}}}])", id, static_cast<int>(type)));
    TBL::MASTERYDETAILDATA_TABLE::LoadFromJson(
        fmt::format(R"([{{"ID": {0}, "MasteryNo": {0}, "ApplyValue": {1}}}])", id, value));
    battle.GetMyBattleUserInfo()->MasterySkills = {id};
    for (size_t kind = 0; kind < expected.size(); ++kind) {
      auto& unit = engine::Scenes::Active().AddChild("unit").Add<BattleCharacter>();
      unit.AddOriginStat(stat, 200);
      battle.ApplyUserMasterySkillToCharacterStat(&unit, kind > 0, kind == 2);
      EXPECT_NEAR(unit.GetCharacterStatValue(stat), expected[kind], 1e-3f) << id << " " << kind;
    }
  }
}

TEST_F(BattleManagerTest, MessagesOutsideABattleMakeNone) {
  engine::Scenes::Load("scene_empty");
  EXPECT_TRUE(PacketHandler::Instance().DoAction(Build<S2C_Battle_Zone_Update_SoulPoint>(Me, 72, 0, 0, 0)));
  EXPECT_TRUE(
      PacketHandler::Instance().DoAction(Build<S2C_Battle_Zone_Change_State>(BattleGameState::Wait, 1, 15.f, 0)));
  EXPECT_FALSE(BattleManager::Current());
}

TEST_F(BattleManagerTest, CardsJoinTheirLike) {
  const int card = 1001000;
  const ::CardInfo one(card, 1, 1, E_CARDTYPE::Character);
  EXPECT_TRUE(one.IsEnableCombine({card, 1, 9, E_CARDTYPE::Character}));
  EXPECT_FALSE(one.IsEnableCombine({card, 2, 1, E_CARDTYPE::Character}));
  const int top = VeltraneApp::Instance().GetGameConstantDataIntValue("MAX_CARD_GRADE");
  const ::CardInfo highest(card, top, 1, E_CARDTYPE::Character);
  EXPECT_FALSE(highest.IsEnableCombine(highest));
}
