#include <fstream>
#include <sstream>

#include <fmt/format.h>
#include <sys/wait.h>
#include <unistd.h>

#include "account/user_info_manager.h"
#include "backend/patch/patch_server.h"
#include "battle/battle_character.h"
#include "battle_view/battle_result_popup.h"
#include "tests/battle_view/battle_entry.h"
#include "tests/game_server.h"
#include "tests/journeys/player.h"

using NetworkVeltrane::NetworkManager;

namespace {

BattleManager& Battle() { return *BattleManager::Current(); }

constexpr const char *Servers = "SECOND_PLAYER_SERVERS", *Seen = "SECOND_PLAYER_SEEN";  // in the second's environment

bool GetsReady(tests::Player& player) {
  return player.GetsToPrompt() && player.ChoosesGuest() && player.GetsToLobby() && player.Rests();
}

// Who stood at the end of the first fights, and how healthy he was, as this player saw it. Empty when they don't end.
std::string WatchesBattle(const std::function<void()>& at_each_second) {
  std::string seen;
  constexpr int Rounds = 3;
  int round = 0;
  for (int frame = 1; frame < 12000; ++frame) {
    engine::RunFrame(0.1f);
    if (frame % 10 == 0) at_each_second();
    const auto battle = BattleManager::Current();
    if (!battle) continue;
    if (!battle->RoundBattleEnd || battle->m_iBattleRound == round) continue;
    seen += fmt::format("round {}:", round = battle->m_iBattleRound);
    for (const Ref<BattleCharacter>& unit : battle->m_listCharacterInfo)
      seen += fmt::format(" {} has {}", unit->CharacterID, unit->HP);
    seen += '\n';
    if (round == Rounds) return seen;
  }
  return "";
}

// A player whose game and whose server share one clock.
struct BattleJourney : testing::Test {
  const tests::Folder folder;
  const tests::GameServer game{folder.At("accounts")};
  backend::PatchServer patches{tests::PackedFolder()};
  std::optional<tests::Player> player;

  void SetUp() override {
    patches.SetGameServer(game.Address());
    player.emplace(patches.VersionFileAddress());
    ASSERT_TRUE(GetsReady(*player));
  }

  template <class F>
  bool Until(F condition, int seconds = 60) const {
    for (int passed = 0; passed < seconds; ++passed) {
      for (int frame = 0; frame < 10; ++frame) {
        if (condition()) return true;
        engine::RunFrame(0.1f);
      }
      game.Order("advance 1");
    }
    return false;
  }
  bool InSetUp() const {
    return Until([] {
      const auto battle = BattleManager::Current();
      return battle && battle->m_eCurrentBattleState == BattleGameState::Wait && battle->m_bDrawCardEffectComplete;
    });
  }
  bool MeetsComputer() {
    if (!player->Tap("Battle/Duel") || !Until([this] { return player->program.Shows("Matching_NEW"); })) return false;
    game.Order("match");
    return InSetUp();
  }
  // He quits, starts the game again and goes on with the battle.
  bool ComesBack() {
    player->program.End();
    player->program.Start();
    return player->GetsToPrompt() && player->Tap("TouchStartEventButton") && player->Tap("CommonPopup/btn_2_ok") &&
           Until([] { return BattleManager::Current() && Battle().m_eCurrentBattleState != BattleGameState::None; });
  }
  // Where his cards lie.
  static std::set<std::string> Cards() {
    std::set<std::string> cards;
    for (const auto* slots : {&Battle().battleUI->UISlotList, &Battle().battleUI->UIWorldSlotList})
      for (const Ref<Slot>& slot : *slots)
        if (slot->m_CardInfo.IsValid() && !slot->IsEnemyBattleSlot())
          cards.insert(fmt::format(
              "{}: {}, {} stars", slot->object().name, slot->m_CardInfo.m_iCardID, slot->m_CardInfo.m_iCardGrade));
    return cards;
  }
  void PlacesUnit() const {
    const auto& hand = Battle().battleUI->UISlotList;
    const auto unit = std::ranges::find_if(hand, [](const auto& slot) {
      return slot->m_CardInfo.IsValid() && slot->m_CardInfo.m_eCardType == E_CARDTYPE::Character;
    });
    ASSERT_NE(unit, hand.end());
    const int card = (*unit)->m_CardInfo.m_iCardID;
    const bool north = NetworkManager::Instance().BattleLocationType == BattleLocationType::North;
    const auto& field = Battle().battleUI->UIWorldSlotList;
    int place = north ? 32 : 7;
    while (field[place]->m_CardInfo.IsValid()) place += north ? -1 : 1;
    const Slot& cell = *field[place];
    tests::Carry((*unit)->object(), cell.object());
    EXPECT_TRUE(Until([&] { return cell.m_CardInfo.m_iCardID == card; }, 3));
  }
};

// He places his first unit himself and leaves the rest to the game.
TEST_F(BattleJourney, FromTheLobbyThroughAllRoundsAndBack) {
  ASSERT_TRUE(MeetsComputer());
  PlacesUnit();
  ASSERT_TRUE(player->Tap("AutoButton"));
  ASSERT_TRUE(Until([] { return bool(Battle().resultPopup); }, 1200));
  const int trophies = UserInfoManager::Instance().m_iTrophy;
  const bool won = Battle().resultPopup->MyWin->object().active();
  ASSERT_TRUE(Until([this] { return player->program.Shows("BattleResultPopup/Button/CloseBtn"); }));
  player->program.Tap("BattleResultPopup/Button/CloseBtn");
  ASSERT_TRUE(player->GetsToLobby());
  tests::Frames(100);
  EXPECT_EQ(UserInfoManager::Instance().m_iTrophy > trophies, won);
  EXPECT_EQ(UserInfoManager::Instance().m_iRoyalPass, 20);
  EXPECT_FALSE(BattleManager::Current());
}

TEST_F(BattleJourney, WhoGivesUpInTheMazeIsBackOnItsPage) {
  NetworkManager::Instance().CreateBattleZone(BattleZoneType::PVE, UserInfoManager::Instance().MazeThemeID + 1);
  ASSERT_TRUE(InSetUp());
  PlacesUnit();
  ASSERT_TRUE(player->Tap("TimerSkipButton"));
  ASSERT_TRUE(Until([] { return Battle().m_eCurrentBattleState == BattleGameState::Play; }));
  EXPECT_FALSE(Battle().m_listCharacterInfo.empty());
  ASSERT_TRUE(player->Tap("GiveupButton") && player->Tap("CommonPopup/btn_2_ok"));
  ASSERT_TRUE(Until([this] { return player->program.Shows("BattleResultPopup/Button/CloseBtn"); }));
  player->program.Tap("BattleResultPopup/Button/CloseBtn");
  EXPECT_TRUE(Until([this] { return player->program.Shows("MazeUI"); }));
}

TEST_F(BattleJourney, WhoQuitsAtAnyMomentFindsHisCardsAgain) {
  const struct {
    const char* when;
    bool (*is_now)();
  } moments[] = {{"fight", [] { return Battle().fBattlePlayTime > 3; }},
      {"fight is over", [] { return Battle().RoundBattleEnd; }},
      {"set-up", [] { return Battle().PassedCardSetupTime > 0; }}};
  ASSERT_TRUE(MeetsComputer() && player->Tap("AutoButton"));
  for (const auto& [when, is_now] : moments) {
    ASSERT_TRUE(Until(is_now)) << when;
    const std::set<std::string> cards = Cards();
    ASSERT_TRUE(ComesBack()) << when;
    EXPECT_TRUE(std::ranges::includes(Cards(), cards)) << when;  // the next round may have brought more
  }
}

// The fight runs in the client, and the server believes and goes on. Asked for as the maze's page does.
TEST_F(BattleJourney, AMazeGoesOnRoundByRound) {
  constexpr int FirstStage = 101;
  NetworkManager::Instance().CreateBattleZone(BattleZoneType::PVE, FirstStage);
  ASSERT_TRUE(InSetUp());
  int fights = 0;
  while (Battle().m_iBattleRound < 3 && ++fights < 8) {
    PlacesUnit();
    player->program.Tap("TimerSkipButton");
    ASSERT_TRUE(Until([] { return Battle().RoundBattleEnd; }, 100)) << fights;
    ASSERT_TRUE(Until([] { return Battle().m_eCurrentBattleState == BattleGameState::RoundEnd; })) << fights;
    ASSERT_TRUE(InSetUp()) << fights;
  }
  EXPECT_EQ(Battle().m_iBattleRound, 3);
}

// One plays from the south and one from the north, each in a program of his own.
TEST_F(BattleJourney, TwoPlayersSeeTheSameFights) {
  const std::string seen_by_other = folder.At("seen");  // it is there, and empty, as soon as the other waits
  const int second = fork();
  if (second == 0) {
    setenv(Servers, patches.VersionFileAddress().c_str(), 1);
    setenv(Seen, seen_by_other.c_str(), 1);
    for (const char* shard : {"GTEST_TOTAL_SHARDS", "GTEST_SHARD_INDEX"}) unsetenv(shard);
    execl("/proc/self/exe", "tests", "--gtest_filter=SecondFighter.*", "--gtest_also_run_disabled_tests", nullptr);
    _exit(127);
  }
  for (int tries = 0; tries < 1000 && !std::filesystem::exists(seen_by_other); ++tries)
    tests::Frames(1, 0.02f), usleep(20000);
  EXPECT_TRUE(player->Tap("Battle/Duel") && player->Tap("AutoButton"));
  const std::string seen = WatchesBattle([this] { game.Order("advance 1"); });
  int status = -1;
  waitpid(second, &status, 0);
  EXPECT_EQ(status, 0) << "the second player";
  EXPECT_NE(seen, "");
  std::stringstream other;
  other << std::ifstream(seen_by_other).rdbuf();
  EXPECT_EQ(seen, other.str());
}
TEST(SecondFighter, DISABLED_PlaysToTheEnd) {
  tests::Player player{std::getenv(Servers)};
  ASSERT_TRUE(GetsReady(player) && player.Tap("Battle/Duel"));
  ASSERT_TRUE(player.program.Until([&] { return player.program.Shows("Matching_NEW"); }));
  std::ofstream seen(std::getenv(Seen));
  ASSERT_TRUE(
      player.program.Until([&] { return player.program.Shows("AutoButton"); }, 600) && player.Tap("AutoButton"));
  seen << WatchesBattle([] {});
}

}  // namespace
