#include "battle_view/battle_game_user_info.h"
#include "engine/text_input.h"
#include "lobby/cooperation_ui.h"
#include "lobby/friendly_matching_popup.h"
#include "lobby/matching_packets.h"
#include "lobby/matching_ui.h"
#include "progression/season_pass_ui.h"
#include "protocol/battle_zone_generated.h"
#include "tests/lobby/screens.h"
#include "tests/tutorial/tutorial_player.h"

using namespace NetworkVeltrane;

namespace {

constexpr int Refused = 5;             // every result code except 0 means a refusal
constexpr float AnnouncementTime = 2;  // seconds between the announcement of a match and the battle

// Simulates the last step of a move to another server: the new server confirms the client's sign-in.
void FinishServerChange() { tests::Screens::Receive<S2C_KeyLogin>(0); }

// Simulates that the server refuses to let the client enter the battle.
void RefuseEntry(int result = Refused) { tests::Screens::Receive<S2C_Battle_Zone_Enter>({.Result = result}); }

struct MatchingTest : tests::Screens {
  tests::FakeServer server;

  void SetUp() override {
    Screens::SetUp();
    Connect(server);
  }
  // Waits until `count` requests have arrived, and returns their names. The client's first request, which asks for the
  // server's time, doesn't count.
  std::string WaitForRequests(size_t count) {
    WaitUntil([&] { return server.Received().size() > count; });
    Run(0.1f);
    std::string names = server.Names();
    constexpr size_t FirstRequestLength = std::string_view("C2S_Time_Sync ").size();
    return names.size() > FirstRequestLength ? names.substr(FirstRequestLength) : "";
  }
};

TEST_F(MatchingTest, TheWaitingScreenPlaysItsStepsAndSendsOneCancelRequest) {
  MatchingUI& waiting = Make<MatchingUI>("Matching_NEW");
  waiting.MatchingBattleZoneType(BattleZoneType::PVP_Matching);
  Run(0.1f);
  EXPECT_EQ(waiting.MatchingStep, MatchingUIStep::Start);
  EXPECT_TRUE(waiting.NolloIntro_Object->active() && !waiting.NolloIdle_Object->active());
  Run(1);
  EXPECT_EQ(waiting.MatchingStep, MatchingUIStep::Idle);
  EXPECT_EQ(*waiting.WaitedText->text, "00:01");

  Network().SetBattleMatchingID(31);
  waiting.CancelButton->Click();
  waiting.CancelButton->Click();
  EXPECT_EQ(WaitForRequests(1), "C2S_Matching_Exit");
  EXPECT_EQ(server.Last().Read<C2S_Matching_Exit>()->NID(), 31);
  EXPECT_EQ(waiting.MatchingStep, MatchingUIStep::Idle) << "the screen waits for the server's answer";

  waiting.ShowMatchingUI(false);
  EXPECT_TRUE(!waiting.CancelButton->object().active() && waiting.NolloOut_Object->active());
  waiting.ShowMatchingUI(true);
  Run(0.1f);
  EXPECT_EQ(waiting.MatchingStep, MatchingUIStep::Start) << "the screen begins again";
}

TEST_F(MatchingTest, ThePlayerSeesWhyMatchmakingWasRefused) {
  constexpr int ClassTooLow = 33, WrongUserState = 14000, NoSuchRoom = 14001;
  const std::pair<int, const char*> reasons[] = {
      {ClassTooLow, "Deathmatch_Error"}, {WrongUserState, "Matching_Refused"}, {NoSuchRoom, "Coop_PopUp_Error01_Text"}};
  for (const auto& [result, text] : reasons) {
    Receive<S2C_Matching_Enter>(result, static_cast<int>(BattleZoneType::DeathMatchMode), 0);
    EXPECT_EQ(Notice(), TBL::Text(text));
    CloseNotice();
    Run(1);
  }
}

struct FriendlyRoomTest : MatchingTest {
  Ref<FriendlyMatchingPopup> popup;

  void SetUp() override {
    MatchingTest::SetUp();
    popup = UI().friendlyMatchingPopup = FriendlyMatchingPopup::ShowFriendlyMatchingPopup(BattleZoneType::PVP_Friendly);
    Run(0.5f);
  }
  static void ReceiveRoom() { Receive<S2C_Matching_Enter>(0, static_cast<int>(BattleZoneType::PVP_Friendly), 4711); }
  void OpenRoom(float seconds = 1) {
    popup->OnClickCreateMatchRoom();
    ReceiveRoom();
    Run(seconds);
  }
};

TEST_F(FriendlyRoomTest, ARoomOpensAndClosesWhenTheServerAnswers) {
  popup->OnClickCreateMatchRoom();
  popup->OnClickCreateMatchRoom();
  EXPECT_EQ(WaitForRequests(1), "C2S_Matching_Enter");
  EXPECT_TRUE(popup->MatchSelect->active());
  ReceiveRoom();
  Run(1);
  EXPECT_TRUE(popup->CreateMatchRoom->active() && !popup->MatchSelect->active());
  EXPECT_EQ(*popup->RoomNumer->text, "4711");
  EXPECT_TRUE(popup->WatingImage->object().active());

  popup->OnClick_Close();  // asks the server to close the room, which stays open until the answer
  EXPECT_EQ(WaitForRequests(2), "C2S_Matching_Enter C2S_Matching_Exit");
  EXPECT_TRUE(popup->CreateMatchRoom->active());
  Receive<S2C_Matching_Exit>(0);
  Run(1);
  EXPECT_TRUE(popup->MatchSelect->active() && !popup->CreateMatchRoom->active());
  EXPECT_EQ(Network().BattleMatchingID, 0);

  popup->OnClickCreateMatchRoom();  // the player must be able to create another room
  EXPECT_EQ(WaitForRequests(3), "C2S_Matching_Enter C2S_Matching_Exit C2S_Matching_Enter");
  EXPECT_EQ(server.Last().Read<C2S_Matching_Enter>()->Type(), static_cast<int>(BattleZoneType::PVP_Friendly));

  popup->OnClick_Close();
  Run(1);
  EXPECT_FALSE(popup->object().active());
  EXPECT_TRUE(Popups().PopupList.empty());
}

TEST_F(FriendlyRoomTest, TheClientLeavesARoomThatOpensAfterThePopupWasClosed) {
  popup->OnClickCreateMatchRoom();
  popup->OnClick_Close();
  Run(0.1f);  // the popup is still closing
  ReceiveRoom();
  EXPECT_EQ(WaitForRequests(2), "C2S_Matching_Enter C2S_Matching_Exit");
  EXPECT_EQ(server.Last().Read<C2S_Matching_Exit>()->NID(), 4711);
  Run(1);
  EXPECT_FALSE(popup->object().active());
}

TEST_F(FriendlyRoomTest, TheClientLeavesARoomIfThePopupIsNowOpenForAnotherKindOfBattle) {
  popup->OnClickCreateMatchRoom();
  popup->OnClick_Close();
  Run(1);
  FriendlyMatchingPopup::ShowFriendlyMatchingPopup(BattleZoneType::Coop_Friendly);
  Run(0.5f);
  ReceiveRoom();
  EXPECT_EQ(WaitForRequests(2), "C2S_Matching_Enter C2S_Matching_Exit");
  Run(1);
  EXPECT_TRUE(popup->MatchSelect->active() && !popup->CreateMatchRoom->active());
}

TEST_F(FriendlyRoomTest, AClosingPopupStaysClosedWhenItsPageIsShownAgain) {
  popup->OnClick_Close();
  Run(0.1f);
  for (const bool shown : {false, true}) UI().NowUICanvas->SetObjectActive(shown);
  EXPECT_FALSE(popup->object().active());
}

TEST_F(FriendlyRoomTest, ClosingThePopupWhileTheRoomOpensLeavesTheRoom) {
  OpenRoom(0.1f);  // the view of the room isn't shown yet
  popup->OnClick_Close();
  EXPECT_EQ(WaitForRequests(2), "C2S_Matching_Enter C2S_Matching_Exit");
  Receive<S2C_Matching_Exit>(0);
  Run(1);
  EXPECT_FALSE(popup->object().active());
  EXPECT_EQ(Network().BattleMatchingID, 0)
      << "with the old ID, the client would treat the next battle as one from matchmaking, and announce an opponent";
}

TEST_F(FriendlyRoomTest, ALateAnswerAboutTheOldRoomKeepsTheTypedNumber) {
  popup->OnClickCreateMatchRoom();
  popup->OnClick_Close();
  ReceiveRoom();
  FriendlyMatchingPopup::ShowFriendlyMatchingPopup(BattleZoneType::PVP_Friendly);
  Run(0.5f);
  popup->OnClickJoinMatchRoom();
  Run(1);
  popup->inputField->Set("31");
  Receive<S2C_Matching_Exit>(0);
  Run(1);
  EXPECT_TRUE(popup->JoinMatchRoom->active());
  EXPECT_EQ(popup->inputField->text(), "31");
}

TEST_F(FriendlyRoomTest, ARoomEndsWhenThePlayerIsMovedToAnotherServer) {
  // 0.1 seconds after the room has opened, the view of the room isn't shown yet.
  for (const auto& [seconds_after_opening, has_friend_joined] : {std::pair(0.1f, false), {1.f, false}, {1.f, true}}) {
    OpenRoom(seconds_after_opening);
    if (has_friend_joined) Receive<S2C_Matching_Complete>(0, "friend", 1, false);
    FinishServerChange();
    Run(1);
    EXPECT_TRUE(popup->MatchSelect->active() && !popup->CreateMatchRoom->active());
    EXPECT_EQ(popup->MatchingBattleZoneType, BattleZoneType::PVP_Friendly);
    EXPECT_EQ(Network().BattleMatchingID, 0);
  }
  popup->OnClick_Close();
  Run(1);
  EXPECT_FALSE(popup->object().active());
}

TEST_F(FriendlyRoomTest, OnlyValidRoomNumbersAreSent) {
  popup->OnClickJoinMatchRoom();
  Run(1);
  ASSERT_TRUE(popup->JoinMatchRoom->active());
  for (const char* typed : {"", "0", "-3", "12a", "99999999999"}) {
    popup->inputField->Set(typed);
    popup->OnClickJoinEnterMatchRoom();
    EXPECT_TRUE(Network().CanBeginRequest<C2S_Matching_Enter>()) << "a request was sent for " << typed;
  }
  popup->inputField->Set("4711");
  popup->OnClickJoinEnterMatchRoom();
  EXPECT_EQ(WaitForRequests(1), "C2S_Matching_Enter");
  EXPECT_EQ(server.Last().Read<C2S_Matching_Enter>()->NID(), 4711);

  Receive<S2C_Matching_Enter>(Refused, static_cast<int>(BattleZoneType::PVP_Friendly), 0);
  EXPECT_EQ(Notice(), "존재하지 않는 방입니다.");  // "This room doesn't exist."
  EXPECT_TRUE(Network().CanBeginRequest<C2S_Matching_Enter>());
  EXPECT_EQ(popup->inputField->text(), "4711") << "so that the player can correct the number";
  popup->OnClickCancelMatching();
  Run(1);
  EXPECT_TRUE(popup->MatchSelect->active());
  EXPECT_EQ(popup->inputField->text(), "");
}

TEST_F(FriendlyRoomTest, AfterAFriendHasJoinedThePopupOnlyClosesIfTheBattleFails) {
  OpenRoom();
  Receive<S2C_Matching_Complete>(0, "friend", 1, false);
  EXPECT_TRUE(popup->CheckImage->object().active());
  popup->CreateMatchRoom->EachInChildren<Button>(
      [](const Button& button) { EXPECT_FALSE(button.shown()) << button.object().name; });
  popup->OnClick_Close();
  Run(1);
  EXPECT_TRUE(popup->object().active());

  // The popup was opened for a duel. Here, Network() says that the battle is for co-op, to test whether the popup
  // adopts this type when the battle fails.
  Network().SetBattleMatchingZoneType(BattleZoneType::Coop_Friendly);
  Receive<S2C_Battle_Zone_Create>(Refused, 0, BattleZoneType::None, 0);
  EXPECT_EQ(popup->MatchingBattleZoneType, BattleZoneType::Coop_Friendly)
      << "the popup needs the type of the battle to create another room";
  CloseNotice();
  popup->OnClick_Close();
  Run(1);
  EXPECT_FALSE(popup->object().active());
}

// ---- the lobby, while the player waits for an opponent ----

struct WaitingLobbyTest : tests::Screens {
  void SetUp() override {
    Screens::SetUp();
    PacketHandler::Instance().InitHandler();
    // With this screen size, canvas units and pixels have different sizes. So the tests fail if the code confuses them.
    engine::Device::SetScreen({720, 1560});
    Open();
    Receive<S2C_Matching_Enter>(0, static_cast<int>(BattleZoneType::PVP_Matching), 31);
    Run(1);
    ASSERT_TRUE(lobby().IsShowMatchingEffect && lobby().MatchingWaitObject);
  }
  // Waits a moment, and then returns whether the player can press the button for the next battle.
  static bool CanStartBattle() {
    Run(3);
    const SceneObject* touched = engine::Input::TouchableAt(tests::ScreenPosition(*lobby().PVPBtn));
    // PanelHolder contains everything in the lobby, but no popups or other pages.
    const bool is_in_lobby = touched && touched->GetInParent<PanelHolder>();
    return is_in_lobby && lobby().IsUncovered() && !lobby().TouchBlock->object().active();
  }
  // Whether the screen shows the text with this key.
  static bool IsVisible(const char* key) {
    bool visible = false;
    SceneObject::Root().EachInChildren<Label>(
        [&](const Label& label) { visible |= label.shown() && *label.text == TBL::Text(key); });
    return visible;
  }
};

TEST_F(WaitingLobbyTest, MatchmakingEndsEvenIfTheServerRefusesToCancelIt) {
  Receive<S2C_Matching_Exit>(Refused);
  CloseNotice();
  EXPECT_TRUE(CanStartBattle());
  EXPECT_EQ(Network().BattleMatchingID, 0);
}

TEST_F(WaitingLobbyTest, ASearchThatEndsWithItsEventSaysSo) {
  const struct {
    BattleZoneType type;
    bool has_player_cancelled;
    int result;
    bool is_event_over;
  } cases[] = {{BattleZoneType::PVP_Matching, false, 0, false}, {BattleZoneType::MirrorMode, true, 0, false},
      {BattleZoneType::MirrorMode, false, Refused, false}, {BattleZoneType::MirrorMode, false, 0, true}};
  for (const auto& [type, has_player_cancelled, result, is_event_over] : cases) {
    Receive<S2C_Matching_Enter>(0, static_cast<int>(type), 31);
    if (has_player_cancelled) Network().TryBeginRequest<C2S_Matching_Exit>();
    Receive<S2C_Matching_Exit>(result);
    EXPECT_EQ(IsVisible("EventMode_End"), is_event_over);
    if (result != 0) CloseNotice();
  }
}

TEST_F(WaitingLobbyTest, TheLobbysMusicReturnsUnlessABattleFollows) {
  const auto music = [] {
    Run(3);
    return Sounds().BGMAudioSource->clip->name();
  };
  Receive<S2C_Matching_Exit>(0);
  EXPECT_EQ(music(), "LobbyMusic");
  Receive<S2C_Matching_Enter>(0, static_cast<int>(BattleZoneType::PVP_Matching), 31);
  EXPECT_NE(music(), "LobbyMusic");
  Receive<S2C_Matching_Complete>(0, nullptr, 1, false);
  EXPECT_NE(music(), "LobbyMusic");
  FinishServerChange();
  EXPECT_EQ(music(), "LobbyMusic") << "no battle was announced before the move";

  Receive<S2C_Matching_Enter>(0, static_cast<int>(BattleZoneType::PVP_Matching), 32);
  EXPECT_NE(music(), "LobbyMusic");
  UI().CloseMatchingWaitUI(nullptr);
  // Simulates that the client enters the battle while the waiting screen is still closing.
  Network().SetUniqueMapID(51);
  Network().SetBattleMatchingID(0);
  EXPECT_NE(music(), "LobbyMusic");
}

TEST_F(WaitingLobbyTest, TheNoticeOfAMatchAppearsAfterTheTextOfTheSearchHasLeft) {
  Receive<S2C_Battle_Zone_Create>(0, 51, BattleZoneType::PVP_Matching, 2);
  ASSERT_TRUE(IsVisible("Lobby_Matching_Text"));
  for (float seconds = 0; seconds < 1; seconds += 0.05f) {
    EXPECT_FALSE(IsVisible("Lobby_Matching_Text") && IsVisible("Matching_Found")) << seconds;
    Run(0.05f);
  }
  EXPECT_TRUE(IsVisible("Matching_Found"));
}

// When the player cancels the matchmaking for a co-op battle, the co-op page opens, and the lobby's music begins. The
// music must not start again when the player closes this page.
TEST_F(WaitingLobbyTest, TheLobbysMusicBeginsOnceWhenThePlayerReturnsToCoop) {
  Receive<S2C_Matching_Exit>(0);
  Run(3);
  Receive<S2C_Matching_Enter>(0, static_cast<int>(BattleZoneType::Coop_Matching), 31);
  Run(5);
  std::string started_music;
  engine::Audio::started.Add({&lobby(), [&](engine::Audio::Sound sound) {
    if (sound.loops) started_music += sound.clip->name() + " ";
  }});
  Receive<S2C_Matching_Exit>(0);
  Run(5);
  ASSERT_EQ(UI().currentUI, CurrentUIType::Cooperation);
  EXPECT_EQ(started_music, "LobbyMusic ");
  UI().CooperationModeUI->OnClickClose();
  Run(5);
  EXPECT_EQ(started_music, "LobbyMusic ");
}

// If another player is already waiting, the match is found at once, while the page with the search button is still
// closing.
TEST_F(WaitingLobbyTest, AMatchFoundWhileThePageClosesSkipsTheWaitingScreen) {
  Receive<S2C_Matching_Exit>(0);
  Run(3);
  for (const auto type : {BattleZoneType::Coop_Matching, BattleZoneType::DeathMatchMode}) {
    if (type == BattleZoneType::Coop_Matching) {
      lobby().OnClickCooperation();
    } else {
      lobby().OnClickDeathMatchEventMode();
    }
    Run(3);
    ASSERT_NE(UI().currentUI, CurrentUIType::Lobby);
    Receive<S2C_Matching_Enter>(0, static_cast<int>(type), 31);
    Receive<S2C_Matching_Complete>(0, nullptr, 1, false);
    Receive<S2C_Battle_Zone_Create>(0, 51, type, 2);
    Run(AnnouncementTime - 0.2f);
    EXPECT_EQ(UI().currentUI, CurrentUIType::Lobby);
    EXPECT_FALSE(lobby().MatchingWaitObject);
    EXPECT_TRUE(lobby().TouchBlock->object().active());
    RefuseEntry();
    CloseNotice();
    EXPECT_TRUE(CanStartBattle());
  }
}

TEST_F(WaitingLobbyTest, AServerChangeUnlocksTheLobbyWhileAnotherPageIsOpen) {
  UI().SetSeasonPassUI();
  FinishServerChange();
  Run(1);
  UI().seasonPassUI->OnClickClose();
  EXPECT_TRUE(CanStartBattle());
}

TEST_F(WaitingLobbyTest, TheLobbyStaysLockedForAFoundMatch) {
  Receive<S2C_Battle_Zone_Create>(0, 51, BattleZoneType::PVP_Matching, 2);
  Receive<S2C_Matching_Exit>(Refused);  // the player has tried to cancel the search too late
  CloseNotice();
  FinishServerChange();
  EXPECT_TRUE(lobby().TouchBlock->object().active());
  EXPECT_EQ(Network().BattleMatchingID, 31);
}

TEST_F(WaitingLobbyTest, ARefusedBattleUnlocksTheLobby) {
  constexpr int NoSuchBattle = 13003;  // the opponent has given up after the battle was announced
  struct Case {
    int create_result, enter_result;
    const char* notice;
  };
  const Case cases[] = {
      {Refused, 0, "Fault_Battle"},
      {0, Refused, "Fault_Battle"},
      {0, NoSuchBattle, "Popup_FailToContine_Info_1"},
  };
  for (const auto& [create_result, enter_result, notice] : cases) {
    Network().SetBattleMatchingID(31);
    Receive<S2C_Battle_Zone_Create>(create_result, 51, BattleZoneType::PVP_Matching, 2);
    if (create_result == 0) RefuseEntry(enter_result);
    EXPECT_THAT(Notice(), testing::StartsWith(TBL::Text(notice)));
    CloseNotice();
    EXPECT_TRUE(CanStartBattle()) << create_result << ' ' << enter_result;
    EXPECT_EQ(Network().BattleMatchingID, 0)
        << "with the old ID, the client would treat the next battle as one from matchmaking, and announce an opponent";
  }
}

TEST_F(WaitingLobbyTest, NoWindowOpensWhenABattleIsAboutToBegin) {
  Receive<S2C_Battle_Zone_Create>(0, 51, BattleZoneType::PVP_Matching, 2);
  lobby().NeedInviteReminder = true;
  Run(1.5f);
  EXPECT_TRUE(lobby().NeedInviteReminder) << "the reminder must still wait";
  // The player can't press anything either: TouchBlock covers the whole screen.
  for (const Vector2 corner : {Vector2{5, 5}, Vector2{715, 5}, Vector2{5, 1555}, Vector2{715, 1555}})
    EXPECT_EQ(engine::Input::TouchableAt(corner), &lobby().TouchBlock->object()) << corner.x << ' ' << corner.y;
}

TEST_F(WaitingLobbyTest, TheClientLeavesABattleEvenIfTheServerReportsAnError) {
  Receive<S2C_Battle_Zone_Exit>(Refused);
  EXPECT_TRUE(SceneChangeManager::Instance().IsLoading());
  SceneChangeManager::Reset();
}

// ---- entering the battle ----

TEST_F(MatchingTest, ABattleFromMatchmakingIsEnteredAfterTheOpponentWasAnnounced) {
  Network().SetUAID(7);
  const auto battle_and_key = [](const Packet& packet) {
    const auto sent = packet.Read<C2S_Battle_Zone_Enter>();
    return sent ? std::pair{sent->UniqueMapID(), sent->KeyNumber()} : std::pair{0, 0};
  };
  // A battle without matchmaking.
  Receive<S2C_Battle_Zone_Create>({.UniqueMapID = 50, .ZoneType = BattleZoneType::PVE, .KeyNumber = 1});
  EXPECT_EQ(WaitForRequests(1), "C2S_Battle_Zone_Enter");
  Network().SetBattleMatchingID(31);
  Receive<S2C_Battle_Zone_Create>({.UniqueMapID = 51, .ZoneType = BattleZoneType::PVP_Matching, .KeyNumber = 2});
  Receive<S2C_Battle_Zone_Create>({.UniqueMapID = 52, .ZoneType = BattleZoneType::PVP_Matching, .KeyNumber = 3});
  Run(AnnouncementTime - 0.2f);
  EXPECT_EQ(server.Received().size(), 2) << "only the request for the time, and that for the first battle";
  Run(0.4f);
  ASSERT_TRUE(WaitUntil([&] { return server.Received().size() == 4; }));
  const auto packets = server.Received();
  EXPECT_EQ(battle_and_key(packets[1]), std::pair(50, 1));
  EXPECT_EQ(battle_and_key(packets[2]), std::pair(51, 2));
  EXPECT_EQ(battle_and_key(packets[3]), std::pair(52, 3));
}

TEST_F(MatchingTest, NoOtherBattleCanBeStartedWhenAMatchWasFound) {
  CreateBattleZone(BattleZoneType::AIEventMode, 1001);  // still unanswered when the match is found
  Network().SetBattleMatchingID(31);
  Receive<S2C_Battle_Zone_Create>(0, 51, BattleZoneType::PVP_Matching, 2);
  SendBattleMatchingEnter(BattleZoneType::Coop_Matching, /*room_number=*/0);
  EXPECT_TRUE(Network().CanBeginRequest<C2S_Matching_Enter>()) << "the client must not send this request";
  // Late refusals of other battles must not open a notice.
  Receive<S2C_Battle_Zone_Create>(Refused, 0, BattleZoneType::AIEventMode, 0);
  Receive<S2C_Matching_Enter>(Refused, static_cast<int>(BattleZoneType::Coop_Matching), 0);
  EXPECT_TRUE(Network().CanBeginRequest<C2S_Battle_Zone_Create>());
  EXPECT_TRUE(Popups().PopupList.empty());
  Run(AnnouncementTime + 0.2f);
  EXPECT_EQ(WaitForRequests(2), "C2S_Battle_Zone_Create C2S_Battle_Zone_Enter");
}

// If the client is moved to another server while it enters a battle, it can't reach this battle until the game is
// restarted. So the client closes the connection, which makes the player restart the game.
TEST_F(MatchingTest, AServerChangeWhileEnteringABattleEndsTheConnection) {
  const auto stays_connected_after_server_change = [] {
    FinishServerChange();
    return session().IsClientSocketConnected();
  };
  Receive<S2C_Battle_Zone_Create>(0, 50, BattleZoneType::PVE, 1);
  RefuseEntry();
  CloseNotice();
  EXPECT_TRUE(stays_connected_after_server_change()) << "the server has refused the entry, so there is no battle";
  Receive<S2C_Battle_Zone_Create>(0, 51, BattleZoneType::PVE, 1);
  EXPECT_FALSE(stays_connected_after_server_change());
}

// Otherwise, the player would lose the battle, since the server would treat the next search as giving up.
TEST_F(MatchingTest, AMatchThatWasFoundBeforeAServerChangeIsEntered) {
  Network().SetBattleMatchingID(31);
  Receive<S2C_Battle_Zone_Create>(0, 51, BattleZoneType::PVP_Matching, 2);
  FinishServerChange();
  Run(AnnouncementTime + 0.2f);
  EXPECT_TRUE(WaitUntil([&] { return !ReceivedRequests<C2S_Battle_Zone_Enter>(server).empty(); }));
}

TEST_F(MatchingTest, ThePlayersOfTheBattleAreStored) {
  Network().SetBattleMatchingID(31);
  const auto user = [](int id, const char* name, int card_id) {
    const auto card = Record<st_battle_deck_info>({.Index = card_id, .Level = 3});
    return Record<BattleZoneUserInfo>({.UAID = id,
        .NickName = name,
        .BattleEnergyMax = 100,
        .BattleEnergy = 90,
        .TeamType = BattleTeamType::Red,
        .Class = 1,
        .Level = 2,
        .DeckInfo = std::vector{card},
        .Emoticons = std::vector{5},
        .AvatarID = 8});
  };
  // The message has two records of player 8. The second one must replace the first one.
  Receive<S2C_Battle_Zone_Enter>({.UniqueMapID = 51,
      .BattleMapID = 1,
      .ZoneType = BattleZoneType::PVP_Matching,
      .TeamType = BattleTeamType::Blue,
      .UserInfo = std::vector{user(7, "me", 1001000), user(8, "old", 1), user(8, "new", 2)}});
  EXPECT_EQ(Network().BattleMatchingID, 0);
  EXPECT_EQ(Network().BattleTeamType, BattleTeamType::Blue);
  ASSERT_EQ(Network().BattleGameUserInfos.size(), 2);
  EXPECT_EQ(Network().GetAnotherUserGameUserInfo(7)->UserName, "new");
  EXPECT_EQ(Network().GetBattleGameUserInfo(7)->CardDeckList[0].CardID, 1001000);
  EXPECT_EQ(User().BattleMatchCardList.size(), 3);  // one card from each of the three records, even the replaced one
  EXPECT_TRUE(SceneChangeManager::Instance().IsLoading());
  SceneChangeManager::Reset();

  Network().ResetBattleInfo();
  EXPECT_TRUE(Network().BattleGameUserInfos.empty() && Network().UniqueMapID == 0);
}

}  // namespace
