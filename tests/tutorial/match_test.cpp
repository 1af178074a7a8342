// Tests of the tutorial's practice match.
#include <gmock/gmock.h>

#include "battle/battle_character.h"
#include "battle/battle_user_info.h"
#include "tests/battle_view/battle_fixture.h"
#include "tests/tutorial/tutorial_player.h"
#include "tutorial/tutorial_agent.h"

using testing::ElementsAre;

namespace {

struct TutorialMatch : tests::BattleScreenTest {
  static TutorialAgent& agent() { return TutorialAgent::Instance(); }
  static int EnemyCount() {
    return static_cast<int>(
        std::ranges::count_if(Battle().m_listCharacterInfo, [](const auto& unit) { return unit && unit->Enemy; }));
  }

  void SetUp() override {
    BattleScreenTest::SetUp();
    UI().IsTutorial = true;
    User().tutorialStep = static_cast<int>(TutorialID::CreateNicName) | static_cast<int>(TutorialID::MazeEnd);
    User().InitializeCardData();
    User().SetUserDeckInfo({List<int>(8, tests::OtherFighter)});
    tests::EnterBattle(BattleZoneType::PVP_Matching);
    Battle().GetMyBattleUserInfo()->SoulPoint = Battle().SPGaugePoint;  // enough to buy one soul charge
    agent().StartPVPTutorial();
  }
};

TEST_F(TutorialMatch, IsWonWhenTheOpponentHasNoEnergyLeft) {
  std::vector<int> energy, enemies;
  int round = 0;
  for (int step = 0; step < 4000 && !Battle().resultPopup; ++step) {
    tests::DoNextTutorialStep();
    tests::RunFrames(5);
    agent().skip = true;  // ends the time for placing cards
    if (const int units = EnemyCount(); units > 0 && round != agent().CurRound) {
      round = agent().CurRound;
      energy.push_back(Battle().GetAnotherBattleUserInfo()->BattleEnergy);
      enemies.push_back(units);
    }
  }
  ASSERT_TRUE(Battle().resultPopup);
  EXPECT_THAT(energy, ElementsAre(1000, 900, 800, 590, 490, 390, 270, 170, 70))
      << "the opponent loses 100 energy in a round, 120 in each third round, and 90 more in round 3, because the "
         "player has bought a soul charge";
  EXPECT_THAT(enemies, testing::Each(1))
      << "the player placed no cards, so the tutorial placed one, and gave the opponent one unit";
  EXPECT_TRUE(User().CheckTutorial(TutorialID::PVPEnd));
}

TEST_F(TutorialMatch, DrawsFromADeckWithoutCharacters) {
  constexpr int Support = 2001000;
  User().SetUserDeckInfo({List<int>(8, Support)});
  User().CurDeckCardIndex = 1;  // the deck that the previous line has added
  EXPECT_EQ(agent().RandomCard(/*prefers_character=*/true).m_iCardID, Support);
}

}  // namespace
