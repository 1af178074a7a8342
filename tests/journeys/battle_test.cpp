#include <fmt/format.h>

#include "account/card_pack_info.h"
#include "account/user_info_manager.h"
#include "battle/battle_character.h"
#include "battle_view/battle_result_popup.h"
#include "core/sound_manager.h"
#include "engine/graphics.h"
#include "lobby/matching_packets.h"
#include "tests/journeys/battle_journey.h"
#include "tests/journeys/steady.h"
#include "tests/journeys/touchable_widgets.h"

using NetworkVeltrane::NetworkManager;

namespace {

// The units that stand at the end of the first fights, with their health, as this player sees them. Empty when the
// fights don't end.
std::string WatchesBattle(const std::function<void()>& at_each_second) {
  std::string seen;
  constexpr int Rounds = 3;
  int round = 0;
  for (int frame = 1; frame < 12000; ++frame) {
    engine::RunFrame(0.1f);
    if (frame % 10 == 0) at_each_second();
    const auto battle = BattleManager::Current();
    if (!battle) continue;
    const bool ended = battle->m_eCurrentBattleState == BattleGameState::Play && battle->RoundBattleEnd;
    if (!ended || battle->m_iBattleRound == round) continue;
    seen += fmt::format("round {}:", round = battle->m_iBattleRound);
    for (const Ref<BattleCharacter>& unit : battle->m_listCharacterInfo)
      seen += fmt::format(" {} has {}", unit->CharacterID, unit->HP);
    seen += '\n';
    if (round == Rounds) return seen;
  }
  return "";
}

// Adds duels against a second player, and clients and servers that fail.
struct BattleJourney : tests::BattleJourney {
  // Begins a duel against a second player. In the north, this player comes second; in the south, it invites the other
  // one.
  bool MeetsPerson(BattleLocationType side = BattleLocationType::North) {
    const bool invites = side == BattleLocationType::South;
    return OtherComes(invites) && (invites || player->Tap("Battle/Duel")) && InSetUp() && player->Tap("AutoButton") &&
           Network().BattleLocationType == side;
  }
  bool HearsOfLoss() {
    return player->program.Until([this] { return player->program.Shows("SystemPopup/OkBtn"); });
  }
  bool ConnectsAgain() {
    while (player->program.Shows("SystemPopup/OkBtn"))  // touches have no effect while the scene changes
    {
      player->program.Tap("SystemPopup/OkBtn");
      tests::Frames(10);
    }
    return player->GetsToPrompt() && player->Tap("TouchStartEventButton");
  }
  // Kills the server, and starts it again when the player has read that the connection is lost.
  bool LosesServer() {
    game.Kill();
    if (!HearsOfLoss()) return false;
    game.Start();
    return ConnectsAgain() && player->GetsToLobby();
  }
  // Quits the game, or only cuts its connection, and returns to the battle. The server's clock stands still meanwhile.
  bool ComesBack(bool game_ends) {
    if (!game_ends) game.Order("cut");
    return (game_ends ? StartsAgain() : HearsOfLoss() && ConnectsAgain()) && player->Tap("CommonPopup/btn_2_ok") &&
           player->program.Until(
               [] { return BattleManager::Current() && Battle().m_eCurrentBattleState != BattleGameState::None; });
  }
  // All that a battle can change in the account, as the client shows it.
  static std::string Belongings() {
    std::string all = fmt::format("{} gold, {} jewels, {} trophies, {} pass points, bags", User().m_iGold,
        User().TotalJewel(), User().m_iTrophy, User().m_iRoyalPass);
    for (const auto& pack : User().CardPackInfoList) all += fmt::format(" {}", pack->Id);
    return all;
  }
  std::multiset<std::string> Sight();
  void ComesBackAtAnyMoment(bool game_ends);
};

// Places the first unit by hand, and leaves the rest to auto-play. With the volume of effects at 0, only music may
// play.
TEST_F(BattleJourney, FromTheLobbyThroughAllRoundsAndBack) {
  Sounds().SetEffectSoundVolume(0);
  engine::Object listener;
  engine::Audio::started.Add({&listener, [](engine::Audio::Sound sound) {
    if (!sound.loops) EXPECT_EQ(sound.Volume(), 0) << sound.clip->path;
  }});
  ASSERT_TRUE(MeetsComputer());
  PlacesUnit();
  ASSERT_TRUE(player->Tap("AutoButton"));
  ASSERT_TRUE(Until([] { return bool(Battle().resultPopup); }, 1200));
  const int trophies = User().m_iTrophy;
  const bool won = Battle().resultPopup->MyWin->object().active();
  ASSERT_TRUE(Until([this] { return player->program.Shows("BattleResultPopup/Button/CloseBtn"); }));
  player->program.Tap("BattleResultPopup/Button/CloseBtn");
  ASSERT_TRUE(player->GetsToLobby());
  tests::Frames(100);
  EXPECT_EQ(User().m_iTrophy > trophies, won);
  EXPECT_EQ(User().m_iRoyalPass, 20);
  EXPECT_FALSE(BattleManager::Current());

  ASSERT_TRUE(player->ClosesFirstDayPopups() && player->Tap("Sides/Menu") && player->Tap("MenuList/Record"));
  EXPECT_TRUE(Until([this] { return player->program.Shows("RecordItem"); }));
  EXPECT_EQ(player->program.Shows("RecordItem/Win"), won);
}

TEST_F(BattleJourney, WhoIsSentToAnotherServerComesBackToTheBattle) {
  ASSERT_TRUE(MeetsComputer());
  game.Order("move 127.0.0.1:" + game.Order("listen"));
  ASSERT_TRUE(player->Tap("SystemPopup/OkBtn") && player->GetsToPrompt() && player->Tap("TouchStartEventButton"));
  ASSERT_TRUE(player->Tap("CommonPopup/btn_2_ok"));
  EXPECT_TRUE(InSetUp());
}

TEST_F(BattleJourney, WhoGivesUpInTheMazeIsBackOnItsPage) {
  NetworkVeltrane::CreateBattleZone(BattleZoneType::PVE, User().MazeThemeID + 1);
  ASSERT_TRUE(InSetUp());
  PlacesUnit();
  ASSERT_TRUE(player->Tap("TimerSkipButton"));
  ASSERT_TRUE(Until([] { return Battle().m_eCurrentBattleState == BattleGameState::Play; }));
  EXPECT_FALSE(Battle().m_listCharacterInfo.empty());
  ASSERT_TRUE(player->Tap("GiveupButton") && player->Tap("CommonPopup/btn_2_ok"));
  ASSERT_TRUE(Until([this] { return player->program.Shows("BattleResultPopup/Button/CloseBtn"); }));
  engine::Input::KeyDown(engine::Key::Escape);
  engine::Input::KeyUp(engine::Key::Escape);
  tests::Frames(10);
  EXPECT_TRUE(player->program.Shows("BattleResultPopup")) << "until the lobby covers it";
  EXPECT_TRUE(Until([this] { return player->program.Shows("MazeUI"); }));
  EXPECT_TRUE(User().IsEmptyMazeClearInfo());
}

// The texts, pictures and positions of units on the screen when nothing moves. Leaves out what a return to the battle
// may change: clocks, new cards that wait beside the screen, the buttons to skip the timer and for auto-play, which a
// return switches off, the button for the record of a lost round, and the ticks on a health bar, whose distance still
// depends on a shield that is gone.
std::multiset<std::string> BattleJourney::Sight() {
  constexpr const char* passing[] = {"Time", "Waiting", "AutoButton", "RecordButton", "Tick"};
  EXPECT_TRUE(player->ReceivesAnswers());
  tests::Frames(50);
  std::multiset<std::string> sight{fmt::format("camera {}", static_cast<int>(Battle().GetCurrentCameraZoomType()))};
  const auto see = [&](const Graphic& part, const std::string& what) {
    const std::string path = tests::PathOf(part.object());
    if (part.shown() && part.color->a > 0 &&
        std::ranges::none_of(passing, [&](const char* name) { return path.find(name) != path.npos; }))
      sight.insert(path + ": " + what);
  };
  SceneObject::Root().EachInChildren<Label>([&](const Label& label) { see(label, label.text); });
  SceneObject::Root().EachInChildren<Picture>([&](const Picture& picture) {
    see(picture, fmt::format("{} {:.2f}", *picture.sprite, std::min(*picture.fill, 1.f)));
  });
  for (const Ref<BattleCharacter>& unit : Battle().m_listCharacterInfo)
    if (const Vector3 at = WorldPosition(unit->object()); unit->Live)
      sight.insert(fmt::format("unit {} at {:.0f}, {:.0f}", unit->CharacterID, at.x, at.z));
  return sight;
}

// Leaves the battle at several moments and returns. The player must see the same as before.
void BattleJourney::ComesBackAtAnyMoment(bool game_ends) {
  const struct {
    const char* when;
    bool (*is_now)();
  } moments[] = {{"set-up", [] { return Battle().m_iBattleRound > 1 && Battle().PassedCardSetupTime > 0; }},
      {"fight", [] { return Battle().fBattlePlayTime > 3; }},
      {"fight is over", [] { return Battle().RoundBattleEnd; }}};
  for (const auto& [when, is_now] : moments) {
    ASSERT_TRUE(Until(is_now, 180)) << when;
    // After a fight only the cards stay, and the next round may bring more. A fight in the maze starts again.
    const bool lasts = Battle().m_eCurrentBattleState == BattleGameState::Wait ||
                       (!Battle().RoundBattleEnd && !BattleManager::IsMaze());
    if (Battle().battleUI->IsAutoPlay()) player->program.Tap("AutoButton");
    const std::multiset<std::string> before = lasts ? Sight() : std::multiset<std::string>();
    const std::set<std::string> cards = Cards();
    ASSERT_TRUE(ComesBack(game_ends)) << when;
    EXPECT_TRUE(std::ranges::includes(Cards(), cards)) << when;
    if (!lasts) continue;
    const std::multiset<std::string> after = Sight();
    std::vector<std::string> gone, come;
    std::ranges::set_difference(before, after, std::back_inserter(gone));
    std::ranges::set_difference(after, before, std::back_inserter(come));
    EXPECT_EQ(gone, come) << when;
  }
}

TEST_F(BattleJourney, WhoComesBackToADuelSeesItAsItWas) {
  ASSERT_TRUE(MeetsComputer() && player->Tap("AutoButton"));
  ComesBackAtAnyMoment(true);
}

TEST_F(BattleJourney, WhoComesBackToTheMazeSeesItAsItWas) {
  constexpr int FirstStage = 101;
  User().UpdateUserMazeClearedInfo(100, FirstStage);
  NetworkVeltrane::CreateBattleZone(BattleZoneType::PVE, FirstStage);
  ASSERT_TRUE(InSetUp() && player->Tap("AutoButton"));
  ComesBackAtAnyMoment(true);
}

TEST_F(BattleJourney, WhoComesBackToHisPartnerSeesAllAsItWas) {
  NetworkVeltrane::SendBattleMatchingEnter(BattleZoneType::Coop_Matching, 0);
  ASSERT_TRUE(player->ReceivesAnswers());
  game.Order("chance 1");  // a seed with which they win, since one lost round ends the battle
  game.Order("match");
  ASSERT_TRUE(InSetUp() && player->Tap("AutoButton"));
  ComesBackAtAnyMoment(false);
}

// The second player plays on. From the north, the field is seen turned round.
TEST_F(BattleJourney, WhoComesBackToAPersonSeesAllAsItWas) {
  for (const auto side : {BattleLocationType::South, BattleLocationType::North}) {
    ASSERT_TRUE(MeetsPerson(side)) << EnumNameBattleLocationType(side);
    ComesBackAtAnyMoment(true);
    other->Kill();
    ASSERT_TRUE(StartsAgain() && player->Tap("CommonPopup/btn_2_cancel") && player->GetsToLobby() &&
                player->ClosesFirstDayPopups());
  }
}

// Whenever the client or the server fails, the player can go on. A decided battle is paid once, an undecided one costs
// nothing.
TEST_F(BattleJourney, NothingIsLostOrPaidTwiceWhenClientOrServerFalls) {
  const struct {
    const char* when;
    bool decided;
    std::function<bool()> is_now;
  } moments[] = {
      {"the battle loads", false, [] { return bool(BattleManager::Current()); }},
      {"set-up", false, [] { return Battle().PassedCardSetupTime > 2; }},
      {"fight", false, [] { return Battle().fBattlePlayTime > 1; }},
      {"result", true, [this] { return player->program.Shows("BattleResultPopup/Button/CloseBtn"); }},
      {"way to the lobby", true, [] { return !Network().IsGateOpen<NetworkVeltrane::C2S_Battle_Zone_Exit>(); }},
  };
  for (const bool server : {false, true})
    for (const auto& [when, decided, is_now] : moments) {
      const std::string where = fmt::format("{}, {}", server ? "server" : "client", when);
      const std::string before = Belongings();
      const int gold = User().m_iGold;
      game.Order("bonus 1 1 10000");  // one piece of gold for the next duel
      ASSERT_TRUE(player->ClosesFirstDayPopups() && player->Tap("Battle/DuelEvent/Duel")) << where;
      ASSERT_TRUE(Until([this] { return player->program.Shows("Matching_NEW"); })) << where;
      game.Order("match");
      if (decided) {
        ASSERT_TRUE(InSetUp() && player->Tap("GiveupButton") && player->Tap("CommonPopup/btn_2_ok")) << where;
        ASSERT_TRUE(Until(moments[3].is_now)) << where;
        if (&is_now != &moments[3].is_now) player->program.Tap("BattleResultPopup/Button/CloseBtn");
      }
      ASSERT_TRUE(Until([&] { return BattleManager::Current() && is_now(); })) << where;
      if (server) {
        ASSERT_TRUE(LosesServer()) << where;
      } else {
        ASSERT_TRUE(StartsAgain()) << where;
        if (!decided) ASSERT_TRUE(player->Tap("CommonPopup/btn_2_cancel")) << where;  // gives up the battle
        ASSERT_TRUE(player->GetsToLobby()) << where;
      }
      EXPECT_TRUE(player->ClosesFirstDayPopups());
      EXPECT_EQ(User().m_iGold, gold + (decided || !server)) << where;
      if (server && !decided) EXPECT_EQ(Belongings(), before) << where;
      if (server || decided) continue;
      const std::string after = Belongings();  // includes the result of the battle that was given up
      ASSERT_TRUE(StartsAgain() && player->GetsToLobby()) << where;
      EXPECT_EQ(Belongings(), after) << where;
    }
}

// The client fights the maze's battles, and the server accepts the results. The request is the one that the maze's page
// sends.
TEST_F(BattleJourney, AMazeGoesOnRoundByRound) {
  constexpr int FirstStage = 101;
  NetworkVeltrane::CreateBattleZone(BattleZoneType::PVE, FirstStage);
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

// Auto-play is allowed in stages that were won once.
TEST_F(BattleJourney, AutoPlayWinsAWholeMaze) {
  constexpr int FirstStage = 101;
  User().UpdateUserMazeClearedInfo(100, FirstStage);
  NetworkVeltrane::CreateBattleZone(BattleZoneType::PVE, FirstStage);
  ASSERT_TRUE(InSetUp() && player->Tap("AutoButton"));
  ASSERT_TRUE(Until([this] { return player->program.Shows("BattleResultPopup/Button/CloseBtn"); }, 1200));
  EXPECT_GE(Battle().m_iBattleRound, 5);
  EXPECT_TRUE(player->program.Shows("BattleResultPopup/Maze/Win"));
  player->program.Tap("BattleResultPopup/Button/CloseBtn");
  EXPECT_TRUE(Until([this] { return player->program.Shows("MazeUI"); }));
}

// One player is in the south and one in the north, each in a process of its own.
TEST_F(BattleJourney, TwoPlayersSeeTheSameFights) {
  EXPECT_TRUE(MeetsPerson());
  const std::string seen = WatchesBattle([this] { AwaitNextSecond(); });
  EXPECT_TRUE(OtherEnds());
  EXPECT_NE(seen.find(" has "), std::string::npos) << seen;
  EXPECT_EQ(seen, other->last_message);
}
TEST(SecondFighter, DISABLED_PlaysToTheEnd) {
  std::optional<tests::Steady> steady;
  if (const char* orders = std::getenv(tests::Orders)) steady.emplace(std::atoi(orders));
  tests::Player player{std::getenv(tests::Servers)};
  ASSERT_TRUE(player.GetsReady());
  if (const int room = std::atoi(std::getenv(tests::Room)))
    tests::GoToRoom(room);
  else
    ASSERT_TRUE(player.Tap("Battle/Duel"));
  ASSERT_TRUE(player.ReceivesAnswers());
  const auto pass_second = tests::SecondProgram::AwaitNextSecond;
  ASSERT_TRUE(tests::Passes(tests::PlacesCards, 600, pass_second) && player.Tap("AutoButton"));
  tests::SecondProgram::SendMessage(WatchesBattle(pass_second));
}

}  // namespace
