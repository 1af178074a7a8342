#include <fmt/format.h>

#include "account/card_pack_info.h"
#include "account/user_info_manager.h"
#include "app/scene_change_manager.h"
#include "battle/battle_character.h"
#include "battle_view/battle_result_popup.h"
#include "core/sound_manager.h"
#include "engine/graphics.h"
#include "lobby/matching_packets.h"
#include "protocol/battle_zone_generated.h"
#include "tests/journeys/battle_journey.h"
#include "tests/journeys/battle_screen.h"
#include "tests/journeys/reproducible_run.h"
#include "tests/journeys/touchable_widgets.h"

namespace {

// Runs the game until the fights of three rounds have ended. Returns a text that lists the units at the end of each
// fight, with their health. The text is empty if the fights take too long.
std::string WatchFights(const std::function<void()>& at_each_second) {
  std::string fight_report;
  constexpr int Rounds = 3;
  int round = 0;
  for (int frame = 1; frame < 12000; ++frame) {
    engine::RunFrame(0.1f);
    if (frame % 10 == 0) at_each_second();
    const auto battle = BattleManager::Current();
    if (!battle) continue;
    const bool has_ended = battle->m_eCurrentBattleState == BattleGameState::Play && battle->RoundBattleEnd;
    if (!has_ended || battle->m_iBattleRound == round) continue;
    round = battle->m_iBattleRound;
    fight_report += fmt::format("round {}:", round);
    for (const Ref<BattleCharacter>& unit : battle->m_listCharacterInfo)
      fight_report += fmt::format(" {} has {}", unit->CharacterID, unit->HP);
    fight_report += '\n';
    if (round == Rounds) return fight_report;
  }
  return "";
}

// Extends the common base class tests::BattleJourneyFixture with functions for duels against a second player, for
// restarts and for lost connections.
struct BattleJourney : tests::BattleJourneyFixture {
  // Starts a duel against a second player, and turns on auto-play. In a normal duel, the test's own player gets the
  // north side. To get the south side, the test's own player invites the second player to a friendly duel.
  bool StartDuelWithPerson(BattleLocationType side = BattleLocationType::North) {
    const bool is_friendly = side == BattleLocationType::South;
    return StartSecondPlayer(is_friendly) && (is_friendly || player->Tap("Battle/Duel")) && WaitForCardPlacement() &&
           player->Tap("AutoButton") && Network().BattleLocationType == side;
  }
  bool WaitForLostConnectionNotice() {
    return player->program.WaitUntil([this] { return player->program.Shows("SystemPopup/OkBtn"); });
  }
  // Confirms the notice about the lost connection, and signs in again on the start screen.
  bool ReconnectAfterNotice() {
    // Touches the button repeatedly, since touches have no effect while the scene changes.
    while (player->program.Shows("SystemPopup/OkBtn")) {
      player->program.Tap("SystemPopup/OkBtn");
      tests::RunFrames(10);
    }
    return player->GetToStartPrompt() && player->Tap("TouchStartEventButton");
  }
  // Kills the server, starts it again when the game has reported the lost connection, and returns to the lobby.
  bool CrashServerAndReturnToLobby() {
    game_server.Kill();
    if (!WaitForLostConnectionNotice()) return false;
    game_server.Start();
    return ReconnectAfterNotice() && player->WaitForLobby();
  }
  // Restarts the game, or only cuts its connection, and returns to the battle. The battle does not go on meanwhile,
  // because the server's clock only moves when the test calls AdvanceServerAndSecondPlayer.
  bool LeaveAndReturnToBattle(bool restarts_game) {
    if (restarts_game) {
      if (!RestartAndSignIn()) return false;
    } else {
      game_server.Order("cut");
      if (!WaitForLostConnectionNotice() || !ReconnectAfterNotice()) return false;
    }
    const auto is_in_battle = [] {
      return BattleManager::Current() && Battle().m_eCurrentBattleState != BattleGameState::None;
    };
    return player->Tap("CommonPopup/btn_2_ok") && player->program.WaitUntil(is_in_battle);
  }
  // Lists what a duel can change in the client's copy of the account.
  static std::string AccountSummary() {
    std::string summary = fmt::format("{} gold, {} jewels, {} trophies, {} pass points, packs", User().m_iGold,
        User().TotalJewel(), User().m_iTrophy, User().m_iRoyalPass);
    for (const auto& pack : User().CardPackInfoList) summary += fmt::format(" {}", pack->Id);
    return summary;
  }
  void LeaveAndReturnAtSeveralMoments(bool restarts_game);
};

// Also checks that sound effects are silent while their volume is 0.
TEST_F(BattleJourney, ADuelLeadsThroughAllRoundsBackToTheLobby) {
  Sounds().SetEffectSoundVolume(0);
  engine::Object listener;
  engine::Audio::started.Add({&listener, [](engine::Audio::Sound sound) {
    const bool is_music = sound.loops;
    if (!is_music) EXPECT_EQ(sound.Volume(), 0) << sound.clip->path;
  }});
  // Gives the player 70 points for the season pass. The duel adds 20. The first tier costs 80, so 10 points remain.
  game_server.Order("give 13 70");
  ASSERT_TRUE(StartDuelWithComputer());
  PlaceUnit();
  ASSERT_TRUE(player->Tap("AutoButton"));
  ASSERT_TRUE(WaitUntil([] { return bool(Battle().resultPopup); }, 1200));
  const int old_trophies = User().m_iTrophy;  // the trophies from this duel are only added in the lobby
  const bool has_won = Battle().resultPopup->MyWin->object().active();
  ASSERT_TRUE(WaitUntil([this] { return player->program.Shows("BattleResultPopup/Button/CloseBtn"); }));
  player->program.Tap("BattleResultPopup/Button/CloseBtn");
  ASSERT_TRUE(player->WaitForLobby());
  tests::RunFrames(100);
  EXPECT_EQ(User().m_iTrophy > old_trophies, has_won);
  EXPECT_TRUE(player->program.WaitUntil([] { return User().m_curSeasonPassTier == 1; }));
  EXPECT_EQ(User().m_iRoyalPass, 10);
  EXPECT_FALSE(BattleManager::Current());

  ASSERT_TRUE(player->CloseAutomaticPopups() && player->Tap("Sides/Menu") && player->Tap("MenuList/Record"));
  EXPECT_TRUE(WaitUntil([this] { return player->program.Shows("RecordItem"); }));
  EXPECT_EQ(player->program.Shows("RecordItem/Win"), has_won);
}

TEST_F(BattleJourney, APlayerMovedToAnotherServerReturnsToTheBattle) {
  const auto move_player = [this] {
    const std::string new_port = game_server.Order("listen");  // opens another port of the server
    game_server.Order("move 127.0.0.1:" + new_port);
  };
  ASSERT_TRUE(StartDuelWithComputer());
  move_player();
  ASSERT_TRUE(player->Tap("SystemPopup/OkBtn") && player->GetToStartPrompt() && player->Tap("TouchStartEventButton"));
  ASSERT_TRUE(player->Tap("CommonPopup/btn_2_ok"));
  EXPECT_TRUE(WaitForCardPlacement());

  // Another move to a new server, while the lobby loads after the battle, does not interrupt the game.
  ASSERT_TRUE(player->Tap("GiveupButton") && player->Tap("CommonPopup/btn_2_ok"));
  ASSERT_TRUE(WaitUntil([this] { return player->program.Shows("BattleResultPopup/Button/CloseBtn"); }));
  player->program.Tap("BattleResultPopup/Button/CloseBtn");
  ASSERT_TRUE(WaitUntil([] { return SceneChangeManager::Instance().IsLoading(); }));
  move_player();
  EXPECT_TRUE(player->WaitForLobby() && player->WaitForAnswers());
  EXPECT_FALSE(player->program.Shows("SystemPopup"));
}

// The device sleeps once in each battle, a little later each time: in the first battle, when its scene has just opened,
// and in the last ones, when cards can already be placed.
TEST_F(BattleJourney, SleepAtAnyMomentDoesNotStopTheStartOfABattle) {
  const tests::ReproducibleRun reproducible_run(game_server.control_port());
  constexpr double Step = 0.2;  // seconds
  constexpr int FirstStage = 101;
  constexpr BattleZoneType Types[] = {BattleZoneType::PVP_Matching, BattleZoneType::Coop_Matching, BattleZoneType::PVE};
  for (const auto ticket : {UserItemType::CoopTicket, UserItemType::PVETicket})
    game_server.Order(fmt::format("give {} 100", static_cast<int>(ticket)));
  int begun_battles = 0;  // the number of battles in a row in which cards could be placed before the sleep
  for (int battle = 0; begun_battles < 3; ++battle) {
    const BattleZoneType type = Types[battle % 3];
    if (type == BattleZoneType::PVE) {
      NetworkVeltrane::CreateBattleZone(type, FirstStage);
    } else {
      NetworkVeltrane::SendBattleMatchingEnter(type, /*room_number=*/0);
      ASSERT_TRUE(player->WaitForAnswers());
      game_server.Order("match");
    }
    ASSERT_TRUE(WaitUntil([] { return BattleManager::Current() && !SceneChangeManager::Instance().loading; }));
    const double sleep_begin = engine::Clock::real + Step * battle;
    ASSERT_TRUE(WaitUntil([&] { return engine::Clock::real >= sleep_begin; }));
    begun_battles = tests::CanPlaceCards() ? begun_battles + 1 : 0;
    engine::Clock::real += 1;    // the device sleeps
    tests::RunFrames(30, 0.1f);  // drawn cards that are still flying reach the hand
    ASSERT_TRUE(WaitForCardPlacement()) << EnumNameBattleZoneType(type) << ", " << Step * battle << " s";
    PlaceUnit();
    ASSERT_TRUE(player->Tap("GiveupButton") && player->Tap("CommonPopup/btn_2_ok") &&
                player->Tap("BattleResultPopup/Button/CloseBtn"));
    ASSERT_TRUE(WaitUntil([] { return !BattleManager::Current() && !SceneChangeManager::Instance().loading; }));
  }
}

TEST_F(BattleJourney, GivingUpInTheMazeLeadsBackToItsPage) {
  NetworkVeltrane::CreateBattleZone(BattleZoneType::PVE, User().MazeThemeID + 1);
  ASSERT_TRUE(WaitForCardPlacement());
  PlaceUnit();
  ASSERT_TRUE(player->Tap("TimerSkipButton"));
  ASSERT_TRUE(WaitUntil([] { return Battle().m_eCurrentBattleState == BattleGameState::Play; }));
  EXPECT_FALSE(Battle().m_listCharacterInfo.empty());
  ASSERT_TRUE(player->Tap("GiveupButton") && player->Tap("CommonPopup/btn_2_ok"));
  ASSERT_TRUE(WaitUntil([this] { return player->program.Shows("BattleResultPopup/Button/CloseBtn"); }));
  engine::Input::KeyDown(engine::Key::Escape);
  engine::Input::KeyUp(engine::Key::Escape);
  tests::RunFrames(10);
  EXPECT_TRUE(player->program.Shows("BattleResultPopup")) << "stays open until the lobby covers it";
  EXPECT_TRUE(WaitUntil([this] { return player->program.Shows("MazeUI"); }));
  EXPECT_TRUE(User().IsEmptyMazeClearInfo());
}

// Leaves the battle and returns to it three times: while cards can be placed, during a fight, and after a fight. Each
// time, the player must still have all cards. If the battle continues where it was, the screen must also look the same.
void BattleJourney::LeaveAndReturnAtSeveralMoments(bool restarts_game) {
  const struct {
    const char* moment;
    bool (*has_come)();
  } moments[] = {{"set-up", [] { return Battle().m_iBattleRound > 1 && Battle().PassedCardSetupTime > 0; }},
      {"fight",
          [] { return Battle().fBattlePlayTime > 3 && (BattleManager::IsMaze() || tests::LooksSameAfterReturn()); }},
      {"fight is over", [] { return Battle().RoundBattleEnd; }}};
  for (const auto& [moment, has_come] : moments) {
    ASSERT_TRUE(WaitUntil(has_come, 180)) << moment;
    const bool must_look_same = tests::LooksSameAfterReturn();
    if (Battle().battleUI->IsAutoPlay()) player->program.Tap("AutoButton");
    const tests::Snapshot before = must_look_same ? tests::ReadBattleScreen(*player) : tests::Snapshot();
    const std::set<std::string> cards = PlayerCards();
    ASSERT_TRUE(LeaveAndReturnToBattle(restarts_game)) << moment;
    EXPECT_TRUE(std::ranges::includes(PlayerCards(), cards)) << moment;  // the next round may bring more cards
    if (!must_look_same) continue;
    const auto differences = tests::Differences(before, tests::ReadBattleScreen(*player));
    EXPECT_TRUE(differences.empty()) << moment << "\n  " << fmt::format("{}", fmt::join(differences, "\n  "));
  }
}

TEST_F(BattleJourney, ADuelLooksTheSameAfterARestart) {
  ASSERT_TRUE(StartDuelWithComputer() && player->Tap("AutoButton"));
  LeaveAndReturnAtSeveralMoments(true);
}

TEST_F(BattleJourney, AMazeBattleLooksTheSameAfterARestart) {
  constexpr int FirstStage = 101;
  // Auto-play is only allowed in stages that were won before.
  User().UpdateUserMazeClearedInfo(/*maze_theme_id=*/100, FirstStage);
  NetworkVeltrane::CreateBattleZone(BattleZoneType::PVE, FirstStage);
  ASSERT_TRUE(WaitForCardPlacement() && player->Tap("AutoButton"));
  LeaveAndReturnAtSeveralMoments(true);
}

TEST_F(BattleJourney, ACoopBattleLooksTheSameAfterALostConnection) {
  NetworkVeltrane::SendBattleMatchingEnter(BattleZoneType::Coop_Matching, /*room_number=*/0);
  ASSERT_TRUE(player->WaitForAnswers());
  game_server.Order("chance 1");  // a random seed with which the partners win; a lost round would end the battle
  game_server.Order("match");
  ASSERT_TRUE(WaitForCardPlacement() && player->Tap("AutoButton"));
  LeaveAndReturnAtSeveralMoments(false);
}

// Tests both sides, because the player in the north sees the field turned round.
TEST_F(BattleJourney, ADuelAgainstAPersonLooksTheSameAfterARestart) {
  for (const auto side : {BattleLocationType::South, BattleLocationType::North}) {
    ASSERT_TRUE(StartDuelWithPerson(side)) << EnumNameBattleLocationType(side);
    LeaveAndReturnAtSeveralMoments(true);
    second_player->Kill();
    // After the restart, "cancel" gives up the battle.
    ASSERT_TRUE(RestartAndSignIn() && player->Tap("CommonPopup/btn_2_cancel") && player->WaitForLobby() &&
                player->CloseAutomaticPopups());
  }
}

TEST_F(BattleJourney, ANewClassIsAnnouncedThoughThePlayerRestartedInTheDuel) {
  ASSERT_TRUE(StartDuelWithComputer() && LeaveAndReturnToBattle(true) && WaitForCardPlacement());
  game_server.Order("give 21 200");  // trophies for a higher class
  ASSERT_TRUE(player->Tap("GiveupButton") && player->Tap("CommonPopup/btn_2_ok"));
  ASSERT_TRUE(player->Tap("BattleResultPopup/Button/CloseBtn") && player->WaitForLobby());
  EXPECT_TRUE(player->Tap("ClassLevelUpPopup/Card/Ok"));

  ASSERT_TRUE(player->CloseAutomaticPopups() && StartDuelWithComputer());
  game_server.Order("give 21 1000");
  ASSERT_TRUE(player->Tap("GiveupButton") && player->Tap("CommonPopup/btn_2_ok"));
  ASSERT_TRUE(WaitUntil([this] { return player->program.Shows("BattleResultPopup/Button/CloseBtn"); }));
  ASSERT_TRUE(RestartToLobby());
  EXPECT_TRUE(player->Tap("ClassLevelUpPopup/Card/Ok")) << "the player has quit while the result was shown";
  ASSERT_TRUE(RestartToLobby());
  const auto is_announced = [this] { return player->program.Shows("ClassLevelUpPopup"); };
  EXPECT_FALSE(player->program.WaitUntil(is_announced, 10)) << "a class is announced only once";
}

// Crashes the client or the server at several moments of a duel. The player must always get back to the lobby, and gets
// the duel's reward exactly once. There is no reward if the server crashes before the duel is decided.
TEST_F(BattleJourney, ACrashNeitherBlocksThePlayerNorRepeatsTheReward) {
  const auto shows_result = [this] { return player->program.Shows("BattleResultPopup/Button/CloseBtn"); };
  const struct {
    const char* moment;
    bool is_decided;     // the battle is decided before the crash
    bool closes_result;  // the player closes the battle's result before the crash
    std::function<bool()> has_come;
  } moments[] = {
      {"the battle loads", false, false, [] { return bool(BattleManager::Current()); }},
      {"set-up", false, false, [] { return Battle().PassedCardSetupTime > 2; }},
      {"fight", false, false, [] { return Battle().fBattlePlayTime > 1; }},
      {"result", true, false, shows_result},
      // The client has asked to leave the battle, and waits for the answer.
      {"way to the lobby", true, true,
          [] { return !Network().CanBeginRequest<NetworkVeltrane::C2S_Battle_Zone_Exit>(); }},
  };
  for (const bool server_crashes : {false, true})
    for (const auto& [moment, is_decided, closes_result, has_come] : moments) {
      const std::string crash = fmt::format("{}, {}", server_crashes ? "server" : "client", moment);
      const std::string old_summary = AccountSummary();
      const int gold = User().m_iGold;
      game_server.Order("bonus 1 1 10000");  // the next duel brings one gold, even if it is lost
      ASSERT_TRUE(player->CloseAutomaticPopups() && GetMatchedWithComputer("Battle/DuelEvent/Duel")) << crash;
      if (is_decided) {
        ASSERT_TRUE(WaitForCardPlacement() && player->Tap("GiveupButton") && player->Tap("CommonPopup/btn_2_ok"))
            << crash;
        ASSERT_TRUE(WaitUntil(shows_result)) << crash;
      }
      if (closes_result) player->program.Tap("BattleResultPopup/Button/CloseBtn");
      ASSERT_TRUE(WaitUntil([&] { return BattleManager::Current() && has_come(); })) << crash;
      if (server_crashes) {
        ASSERT_TRUE(CrashServerAndReturnToLobby()) << crash;
      } else {
        ASSERT_TRUE(RestartAndSignIn()) << crash;
        if (!is_decided) ASSERT_TRUE(player->Tap("CommonPopup/btn_2_cancel")) << crash;  // gives up the battle
        ASSERT_TRUE(player->WaitForLobby()) << crash;
      }
      EXPECT_TRUE(player->CloseAutomaticPopups());
      // A server that crashes forgets an undecided battle, so the player gets nothing for it.
      const bool gets_reward = is_decided || !server_crashes;
      EXPECT_EQ(User().m_iGold, gold + (gets_reward ? 1 : 0)) << crash;
      if (server_crashes && !is_decided) EXPECT_EQ(AccountSummary(), old_summary) << crash;
      if (server_crashes || is_decided) continue;
      // The account now contains the result of the battle that was given up. Another restart must not change it again.
      const std::string new_summary = AccountSummary();
      ASSERT_TRUE(RestartToLobby()) << crash;
      EXPECT_EQ(AccountSummary(), new_summary) << crash;
    }
}

// In the maze, the client calculates the fights. The server must accept each result and begin the next round.
TEST_F(BattleJourney, AMazeBattleContinuesWithTheNextRound) {
  constexpr int FirstStage = 101;
  NetworkVeltrane::CreateBattleZone(BattleZoneType::PVE, FirstStage);
  ASSERT_TRUE(WaitForCardPlacement());
  int fights = 0;  // can be greater than the number of rounds, since a lost round is repeated
  while (Battle().m_iBattleRound < 3 && ++fights < 8) {
    PlaceUnit();
    player->program.Tap("TimerSkipButton");
    ASSERT_TRUE(WaitUntil([] { return Battle().RoundBattleEnd; }, 100)) << fights;
    ASSERT_TRUE(WaitUntil([] { return Battle().m_eCurrentBattleState == BattleGameState::RoundEnd; })) << fights;
    ASSERT_TRUE(WaitForCardPlacement()) << fights;
  }
  EXPECT_EQ(Battle().m_iBattleRound, 3);
}

TEST_F(BattleJourney, AutoPlayWinsAMazeStage) {
  constexpr int FirstStage = 101;
  // Auto-play is only allowed in stages that were won before.
  User().UpdateUserMazeClearedInfo(/*maze_theme_id=*/100, FirstStage);
  NetworkVeltrane::CreateBattleZone(BattleZoneType::PVE, FirstStage);
  ASSERT_TRUE(WaitForCardPlacement() && player->Tap("AutoButton"));
  ASSERT_TRUE(WaitUntil([this] { return player->program.Shows("BattleResultPopup/Button/CloseBtn"); }, 1200));
  EXPECT_GE(Battle().m_iBattleRound, 5);
  EXPECT_TRUE(player->program.Shows("BattleResultPopup/Maze/Win"));
  player->program.Tap("BattleResultPopup/Button/CloseBtn");
  EXPECT_TRUE(WaitUntil([this] { return player->program.Shows("MazeUI"); }));
}

TEST_F(BattleJourney, TwoPlayersSeeTheSameFights) {
  EXPECT_TRUE(StartDuelWithPerson());
  const std::string fight_report = WatchFights([this] { AdvanceServerAndSecondPlayer(); });
  EXPECT_TRUE(RunSecondPlayerToEnd());
  EXPECT_NE(fight_report.find(" has "), std::string::npos) << fight_report;
  EXPECT_EQ(fight_report, second_player->last_message);
}
// Plays the second player. BattleJourney::StartSecondPlayer runs this test in a second process. It is disabled,
// because it can't run alone.
TEST(SecondFighter, DISABLED_PlaysThreeRounds) {
  std::optional<tests::ReproducibleRun> reproducible_run;
  if (const char* port = std::getenv(tests::ControlPortVariable)) reproducible_run.emplace(std::atoi(port));
  tests::Player player{std::getenv(tests::VersionFileVariable)};
  ASSERT_TRUE(player.EnterLobbyAsNewGuest());
  if (const int room = std::atoi(std::getenv(tests::RoomVariable)))
    tests::JoinFriendlyRoom(room);
  else
    ASSERT_TRUE(player.Tap("Battle/Duel"));
  ASSERT_TRUE(player.WaitForAnswers());
  const auto at_each_second = tests::SecondProcess::Pause;
  ASSERT_TRUE(tests::RunUntil(tests::CanPlaceCards, 600, at_each_second) && player.Tap("AutoButton"));
  tests::SecondProcess::SendMessage(WatchFights(at_each_second));
}

}  // namespace
