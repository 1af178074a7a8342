#include <fmt/format.h>

#include "app/veltrane_app.h"
#include "battle/battle_character.h"
#include "battle/battle_game_user_info.h"
#include "battle/battle_referee.h"
#include "engine/random.h"
#include "engine/scenes.h"
#include "net/network_manager.h"
#include "net/packet_handler.h"
#include "protocol/battle_character_generated.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"
#include "tests/support.h"

using namespace NetworkVeltrane;

struct Fight : testing::Test {
  static constexpr int Own = 7, Other = 8, Map = 1;

  static void SetUpTestSuite() {
    ASSERT_EQ(VeltraneApp::Instance().TableLoad(), "");
    PacketHandler::Instance().InitHandler();
  }
  void SetUp() override { NetworkManager::Instance().SetUAID(Own), engine::Random::Seed(3); }

  // So many units on each side, in the rows that lie farthest apart.
  static Shared<const S2C_Battle_Zone_Create_Character> Units(int count) {
    std::vector<Record<NetworkVeltrane::CharacterInfo>> units;
    for (int i = 0; i < 2 * count; ++i) {
      const bool own = i < count;
      const int card = TBL::CHARACTERCOMMONDATA_TABLE::RowsRef()[static_cast<size_t>(i)]->ID, place = i % count;
      const auto grade = TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(card, 1));
      units.emplace_back(own ? Own : Other, i + 1, own ? place : 39 - place, grade->MaxHP, grade->MaxSp, 0, false,
          Record<BattleCardInfo>(Record<NetworkVeltrane::CardInfo>(card, 1, 1), nullptr), nullptr);
    }
    return Build<S2C_Battle_Zone_Create_Character>(units).Read<S2C_Battle_Zone_Create_Character>();
  }
};

static std::string Report(const BattleManager& battle) {
  std::string text;
  for (const Ref<BattleCharacter>& unit : battle.m_listCharacterInfo)
    text += fmt::format("{} {} on {}: {} of {}, {} points\n", unit->CharacterID, unit->Live ? "stands" : "fell",
        unit->CurrentGridIndex, unit->HP, unit->MaxHP, unit->SP);
  return text;
}

// Two players watch the same fight, each from his side and at his own pace.
TEST_F(Fight, EndsTheSameWhereItsEventsAreStreamed) {
  const auto units = Units(3);
  BattleReferee& referee = BattleReferee::Prepare(*units, Map, 60);
  EXPECT_NE(referee.Decide(), BattleResultType::None);
  const auto events = referee.events;
  const std::string end = Report(referee);
  EXPECT_NE(end.find("fell"), end.npos);

  NetworkManager& network = NetworkManager::Instance();
  network.BattleGameUserInfos.clear();
  for (const int player : {Own, Other}) {
    network.BattleGameUserInfos.push_back(std::make_shared<BattleGameUserInfo>());
    network.BattleGameUserInfos.back()->UserUAID = player;
  }
  for (const auto& [player, frame] : {std::pair(Own, 1 / 60.f), std::pair(Other, 1 / 9.f)}) {
    engine::Scenes::Load("scene_empty");
    network.SetUAID(player);
    network.SetBattleZoneType(BattleZoneType::PVP_Matching);
    network.SetBattleMapID(Map);
    network.SetLocationType(player == Own ? BattleLocationType::South : BattleLocationType::North);
    BattleManager& battle = BattleManager::Instance();
    tests::Frames(1);
    BattleReferee::FillPools(*units);
    battle.RecvCreateCharacter(*units);
    battle.m_eCurrentBattleState = BattleGameState::Play;
    for (const Packet& event : events) {
      const float second = flatbuffers::GetRoot<S2C_Battle_Zone_Character_Wait>(event.Body().data())->PlayTime();
      while (battle.fBattlePlayTime < second) engine::RunFrame(frame);
      EXPECT_TRUE(PacketHandler::Instance().DoAction(event));
    }
    tests::Frames(2);
    EXPECT_EQ(Report(battle), end) << player;
  }
}
