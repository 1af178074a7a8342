#include <fmt/format.h>

#include "app/veltrane_app.h"
#include "battle/battle_character.h"
#include "battle/battle_referee.h"
#include "battle_view/battle_game_user_info.h"
#include "battle_view/battle_manager.h"
#include "engine/random.h"
#include "engine/scenes.h"
#include "net/network_manager.h"
#include "net/packet_handler.h"
#include "protocol/battle_character_generated.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"
#include "tests/support.h"

using namespace NetworkVeltrane;

// BattleReferee decides a fight, and clients replay it from the referee's messages.
struct StreamedFight : testing::Test {
  // The two sides. These numbers are also the account ids of the two players.
  static constexpr int Red = BattleReferee::RedSide, Blue = BattleReferee::BlueSide;
  static constexpr int Map = 1, LastCell = 39;

  void SetUp() override {
    ASSERT_EQ(VeltraneApp::Instance().TableLoad(), "");
    PacketHandler::Instance().InitHandler();
  }

  // Returns random units with the buffs of their cards, and as many for the red side as for the blue side.
  static Shared<const S2C_Battle_Zone_Create_Character> RandomUnits() {
    // The table contains all characters before the monsters, so the first `character_count` rows are characters.
    const auto& cards = TBL::CHARACTERCOMMONDATA_TABLE::RowsRef();
    const auto character_count = static_cast<int>(
        std::ranges::count(cards, E_CHARACTERTYPE::CharacterType, [](const auto& row) { return row->CharacterType; }));
    RecordList<NetworkVeltrane::CharacterInfo> units;
    const int count = engine::Random::Range(1, 6);
    for (int i = 0; i < 2 * count; ++i) {
      const bool is_red = i < count;
      const int card = cards[engine::Random::Range(0, character_count)]->ID, cell = i % count * 3;
      const int grade = engine::Random::Range(1, 4);
      const auto row = TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(card, grade));
      units.push_back({.UAID = is_red ? Red : Blue,
          .CharacterID = i + 1,
          .PositionIndex = is_red ? cell : LastCell - cell,
          .MaxHP = row->MaxHP,
          .MaxSP = row->MaxSp,
          .SP = row->StartSp,
          .CharacterCard = Record<BattleCardInfo>(Record<NetworkVeltrane::CardInfo>(card, grade, 1), nullptr),
          .BuffList = row->BuffList});
    }
    return Build<S2C_Battle_Zone_Create_Character>(units).Read<S2C_Battle_Zone_Create_Character>();
  }

  static void AddRandomTraps(Fight& battle) {
    constexpr int FirstCard = 3001000, CardCount = 4;
    for (int id = 1; id <= 4; ++id)
      battle.AddBattleTrap(id, FirstCard + 1000 * engine::Random::Range(0, CardCount), 1, 1,
          engine::Random::Range(0, LastCell + 1), id % 2 ? BattleTeamType::Red : BattleTeamType::Blue,
          id % 2 ? BattleLocationType::South : BattleLocationType::North);
  }

  // Returns the health, the shield and the skill points of all units, in order to compare the referee's fight with the
  // clients' replays. Positions and deaths are left out: they can still change after the fight is decided, and the
  // referee sends no messages about such changes.
  static std::string StateOf(const Fight& battle) {
    std::string text;
    for (const Ref<BattleCharacter>& unit : battle.m_listCharacterInfo)
      text += fmt::format("{} of card {}: {} of {} + {}, {} points\n", unit->CharacterID, unit->CardID, unit->HP,
          unit->MaxHP, unit->ShieldHP, unit->SP);
    return text;
  }

  // Replays the fight as a player's client does, and returns its final state. `frame_time` is in seconds.
  static std::string Replay(
      const S2C_Battle_Zone_Create_Character& units, const List<Packet>& events, int player, float frame_time) {
    engine::Scenes::Load("scene_empty");
    Network().SetUAID(player);
    Network().SetBattleZoneType(BattleZoneType::PVP_Matching);
    Network().SetBattleMapID(Map);
    Network().SetLocationType(player == Red ? BattleLocationType::South : BattleLocationType::North);
    Battle();  // creates the BattleManager, which starts in the next frame
    tests::RunFrames(1);
    BattleReferee::FillPools(units);
    Battle().RecvCreateCharacter(units);
    Battle().m_eCurrentBattleState = BattleGameState::Play;
    for (const Packet& event : events) {
      // PlayTime is the first field of every type of event, so it can be read through any of these types.
      const float play_time = flatbuffers::GetRoot<S2C_Battle_Zone_Character_Wait>(event.Body().data())->PlayTime();
      while (Battle().fBattlePlayTime < play_time) engine::RunFrame(frame_time);
      EXPECT_TRUE(PacketHandler::Instance().DoAction(event));
    }
    tests::RunFrames(2);
    return StateOf(Battle());
  }
};

TEST_F(StreamedFight, ClientsReachTheSameFinalStateAsTheReferee) {
  Network().BattleGameUserInfos.clear();
  for (const int player : {Red, Blue}) {
    Network().BattleGameUserInfos.push_back(std::make_shared<BattleGameUserInfo>());
    Network().BattleGameUserInfos.back()->UserUAID = player;
  }
  for (int seed = 0; seed < 100; ++seed) {
    engine::Random::Seed(seed);
    const auto units = RandomUnits();
    BattleReferee& referee = BattleReferee::Prepare(*units, Map, /*time_limit=*/60);
    AddRandomTraps(referee);
    EXPECT_NE(referee.Decide(), BattleResultType::None);
    const auto events = referee.events;
    const std::string end = StateOf(referee);
    EXPECT_EQ(Replay(*units, events, Red, 1 / 60.f), end) << seed;
    EXPECT_EQ(Replay(*units, events, Blue, 1 / 9.f), end) << seed;
  }
}
