#include "account/account_requests.h"
#include "account/game_option_info.h"
#include "core/device_config_manager.h"
#include "engine/device.h"
#include "engine/preferences.h"
#include "lobby/collection_packets.h"
#include "lobby/matching_packets.h"
#include "login/loading_packets.h"
#include "login/login_packets.h"
#include "progression/mode_packets.h"
#include "protocol/account_generated.h"
#include "protocol/battle_round_generated.h"
#include "protocol/battle_zone_generated.h"
#include "shop/card_pack_packets.h"
#include "shop/shop_packets.h"
#include "tests/net/network_fixture.h"

using tests::NetworkTest, tests::FakeServer;

namespace NetworkVeltrane {
namespace {

// Makes a FakeServer (a game server for tests) answer each sign-in with `answer`. Other requests remain unanswered.
std::function<FakeServer::Answers(const Packet&)> AnswerSignInWith(const Packet& answer) {
  return [answer](const Packet& packet) {
    const bool signs_in = packet.Id() == PacketId<C2S_Login> || packet.Id() == PacketId<C2S_AuthLogin>;
    return signs_in ? FakeServer::Answers{answer} : FakeServer::Answers{};
  };
}
Packet LoginAccepted(const char* token = "", const char* sub_token = "") {
  return Build<S2C_Login>({.UAID = 77, .SUID = "uid", .SGuestID = token, .SGuestSubID = sub_token});
}
Packet LoginRedirected(const FakeServer& to, const char* token = "") {
  return Build<S2C_Login>({.UAID = 1,
      .SServerIP = "127.0.0.1",
      .NServerPort = to.port(),
      .SUID = "uid",
      .SGuestID = token,
      .SGuestSubID = token});
}

struct LoginTest : NetworkTest {
  void SetUp() override {
    NetworkTest::SetUp();
    device_config().SetString("FCM_TOKEN", "push");
  }
  static DeviceConfigManager& device_config() { return DeviceConfigManager::Instance(); }

  // These two functions sign in as the login scene does.
  static void SignInWithToken(const FakeServer& server, AuthType type, const std::string& token) {
    Network().strServerIP = "127.0.0.1";
    Network().iServerPort = server.port();
    Network().eRequestSocialAuthType = type;
    Network().strRequestSocialAuthToken = token;
    StartSocialLogin();
  }
  static void SignInWithId(const FakeServer& server, const std::string& id) {
    Connect(server, {&Network(), [id] {
      Network().SetReLoginUserID(id);
      ReqLogin_ToLoginServer(id);
    }});
  }
  static bool WaitForRequests(const FakeServer& server, const std::string& names) {
    return WaitUntil([&] { return server.Names() == names; }, 0.01f);
  }
};

TEST_F(LoginTest, AnAccountIdSignsInAndLoadsTheAccount) {
  const FakeServer server(AnswerSignInWith(LoginAccepted()));
  SignInWithId(server, "someone");
  ASSERT_TRUE(WaitForRequests(server, "C2S_Time_Sync C2S_Login C2S_PushCode_Set C2S_User_Now C2S_User_Load_Data"))
      << server.Names();
  const auto packets = server.Received();
  const auto login = packets[1].Read<C2S_Login>();
  EXPECT_TRUE(login->AccountID() == "someone");
  EXPECT_EQ(std::string(login->Password()), Network().Config.LoginPassword);
  EXPECT_EQ(login->OsType(), OSType::android);
  EXPECT_TRUE(packets[2].Read<C2S_PushCode_Set>()->SPushCode() == "push");
  EXPECT_EQ(Network().AccountUID, 77);
  EXPECT_TRUE(Network().Config.LoginPassword.size() == 4);
}

TEST_F(LoginTest, ANewGuestSignsInAgainAfterARestart) {
  const FakeServer server(AnswerSignInWith(LoginAccepted("guest", "sub")));
  // At the first start, the device has no token. At the second, it has the one that the server has sent.
  for (const std::string expected_token : {"", "guest"}) {
    SignInWithToken(server, AuthType::Guest, device_config().GetString("GuestToken", ""));
    ASSERT_TRUE(WaitUntil([&] { return Network().AccountUID == 77; }));
    Shared<const C2S_AuthLogin> login;
    for (const Packet& packet : server.Received())
      if (auto read = packet.Read<C2S_AuthLogin>()) login = read;
    EXPECT_TRUE(login->SAuthToken()) << "the token is sent even if it is empty";
    EXPECT_EQ(std::string(login->SAuthToken()), expected_token);
    EXPECT_EQ(std::string(login->SSubAuthToken()), expected_token.empty() ? "" : "sub");
    EXPECT_EQ(Network().eSocialAuthType, AuthType::Guest);
    EXPECT_EQ(Network().eRequestSocialAuthType, AuthType::None);
    tests::ResetProgram();
    NetworkTest::SetUp();
  }
}

TEST_F(LoginTest, ARedirectSignsInAgainWithTheSameCredential) {
  const struct {
    AuthType type;  // None: the client signs in with an account id, which is stored in `token`
    std::string token, new_guest_token, expected;
  } cases[] = {{AuthType::Google, "google's", "", "google's"}, {AuthType::Guest, "old", "", "old"},
      {AuthType::Guest, "", "new", "new"}, {AuthType::None, "someone", "", "someone"}};
  for (const auto& [type, token, new_guest_token, expected] : cases) {
    const FakeServer second(AnswerSignInWith(LoginAccepted()));
    const FakeServer first(AnswerSignInWith(LoginRedirected(second, new_guest_token.c_str())));
    const bool has_account_id = type == AuthType::None;
    const std::string sign_in = has_account_id ? "C2S_Login" : "C2S_AuthLogin";
    if (has_account_id)
      SignInWithId(first, token);
    else
      SignInWithToken(first, type, token);
    ASSERT_TRUE(
        WaitForRequests(second, "C2S_Time_Sync " + sign_in + " C2S_PushCode_Set C2S_User_Now C2S_User_Load_Data"))
        << second.Names();
    EXPECT_TRUE(WaitForRequests(first, "C2S_Time_Sync " + sign_in + " C2S_PushCode_Set")) << first.Names();
    const Packet login = second.Received()[1];
    EXPECT_EQ(
        std::string(has_account_id ? login.Read<C2S_Login>()->AccountID() : login.Read<C2S_AuthLogin>()->SAuthToken()),
        expected);
    EXPECT_EQ(Network().eSocialAuthType, type);
    EXPECT_EQ(Network().AccountUID, 77);
    EXPECT_EQ(Network().ReLoginState, NetworkManager::eReLoginState::None);
    tests::ResetProgram();
    SetUp();
  }
}

TEST_F(LoginTest, ReLoginMakesTheClientSignInToAnotherServerWithTheGivenKey) {
  const FakeServer second;
  FakeServer first(AnswerSignInWith(LoginAccepted()));
  SignInWithId(first, "someone");
  ASSERT_TRUE(WaitUntil([&] { return Network().AccountUID == 77; }));
  first.Send(Build<S2C_ReLogin>(5, "127.0.0.1", second.port()));
  ASSERT_TRUE(WaitForRequests(second, "C2S_Time_Sync C2S_KeyLogin"));
  const auto login = second.Received()[1].Read<C2S_KeyLogin>();
  EXPECT_EQ(login->NKey(), 5);
  EXPECT_EQ(login->NUAID(), 77);
}

TEST_F(LoginTest, UnconfirmedRequestsAreRepeatedOnTheNextServer) {
  const struct {
    const char* name;
    void (*send)();
  } requests[] = {{"C2S_User_Deck_Change", [] { SendUserDeckChange(2); }},
      {"C2S_User_Deck_Name_Update", [] { SendUserCardDeckNameChange(2, "Hedgehogs"); }},
      {"C2S_User_Mastery_DeckChange", [] { SendMasteryChangeIndex(2); }},
      {"C2S_User_Mastery_Name_Update", [] { SendUserMasteryDeckNameChange(2, "Owls"); }},
      {"C2S_User_Setting_Change", [] { SendUserPushOptionInfo({{PushType::Season, true}}); }},
      {"C2S_User_Tutorial_Update", [] { SendUserTutorialUpdate(1); }},
      {"C2S_User_TermsOfUse_Update", SendServiceTermsAgree}, {"C2S_PushCode_Set", [] { SendPushToken("new"); }},
      {"C2S_User_Battle_ReEnter", [] { SendZoneReEnterChecker(1); }},
      {"C2S_Battle_Zone_Enter", [] { SendBattleZoneEnter(50, /*key_number=*/1); }},
      {"C2S_Battle_Zone_ReEnter", [] { SendBattleZoneReEnter(50); }},
      {"C2S_User_CardPack_Open", [] { SendOpenCardPack(1, 0); }},
      {"C2S_User_Shop_Rotate", [] { SendUserShopRotate(ShopType::Bonus, PackageType::None, 0); }},
      {"C2S_User_MazeTheme_CountCharge", SendMazeThemeChangeCountCharge}};
  const FakeServer::Answers time_answer{Build<S2C_Time_Sync>(0, 0, 1'790'000'000)};
  const auto answer_time_requests = [&](const Packet& packet) {
    return packet.Id() == PacketId<C2S_Time_Sync> ? time_answer : FakeServer::Answers{};
  };
  FakeServer first(answer_time_requests), second(answer_time_requests);
  Connect(first);
  for (const auto& request : requests) request.send();
  // Waits until the client has sent two more C2S_Time_Sync. The client sends the second one only after the server has
  // answered the first one, and this answer confirms all earlier requests.
  const auto wait_for_confirmation = [](const FakeServer& server) {
    const size_t time_requests = ReceivedRequests<C2S_Time_Sync>(server).size();
    return WaitUntil([&] { return ReceivedRequests<C2S_Time_Sync>(server).size() >= time_requests + 2; }, 0.1f);
  };
  ASSERT_TRUE(wait_for_confirmation(first));

  // EndRequest marks a request as answered. This lets the client send the same requests again below.
  Network().EndRequest<C2S_User_CardPack_Open>();
  Network().EndRequest<C2S_User_Shop_Rotate>();
  Network().EndRequest<C2S_User_MazeTheme_CountCharge>();
  // The next request is also marked as answered, so the client must not repeat it on the second server.
  SendOpenCardPack(2, 0);
  Network().EndRequest<C2S_User_CardPack_Open>();

  std::string expected = " C2S_KeyLogin";
  const auto send_requests = [&](size_t begin, size_t end) {
    for (size_t i = begin; i < end; ++i) {
      requests[i].send();
      expected += std::string(" ") + requests[i].name;
    }
  };
  send_requests(0, 5);  // these go to the first server
  PacketHandler::Instance().DoAction(Build<S2C_ReLogin>(5, "127.0.0.1", second.port()));
  send_requests(5, 9);  // while the client moves to the second server
  ASSERT_TRUE(WaitForRequests(second, "C2S_Time_Sync C2S_KeyLogin"));
  send_requests(9, std::size(requests));  // before the second server answers C2S_KeyLogin
  second.Send(Build<S2C_KeyLogin>(0));
  expected += " C2S_User_Now";  // the client sends this request after all others
  std::string names;
  EXPECT_TRUE(WaitUntil([&] {
    constexpr std::string_view TimeRequest = " C2S_Time_Sync";  // the client can send these at any time
    names = " " + second.Names();
    for (size_t start; (start = names.find(TimeRequest)) != names.npos;) names.erase(start, TimeRequest.size());
    return names.ends_with("C2S_User_Now");
  }));
  EXPECT_EQ(names, expected);
  ASSERT_TRUE(wait_for_confirmation(second));
  // Simulates another sign-in, after which the client would repeat unconfirmed requests.
  PacketHandler::Instance().DoAction(Build<S2C_KeyLogin>(0));
  EXPECT_EQ(ReceivedRequests<C2S_User_Deck_Change>(second).size(), 1u)
      << "the second server has confirmed the requests, so they are not repeated again";
}

TEST_F(LoginTest, ARefusalShowsANoticeAndThenRestartsOrQuits) {
  const struct {
    Packet packet;
    const char* notice;
    bool quits;
  } cases[] = {{Build<S2C_Login>({.Result = 10000}), "이미 접속중인 ID 입니다.\n다시 시도하세요.", false},
      {Build<S2C_Login>({.Result = 3}), "Login Fail : 3", false},
      {Build<S2C_User_Kick_Out>(0), "같은 ID로 접속 시도하여 강제로 종료합니다.", false},
      {Build<S2C_User_Kick_Out>(7), "Recv Kick Out - [7]", false},
      {Build<S2C_Login>({.Result = 1000}), "현재 서버 점검중입니다.\n점검이 끝난 후 접속하세요", true}};
  const FakeServer server;
  for (const auto& [packet, notice, quits] : cases) {
    Connect(server);
    PacketHandler::Instance().DoAction(packet);
    EXPECT_EQ(Notice(), notice);
    EXPECT_FALSE(sessions().IsConnect())
        << "if the server disconnected first, the notice of a lost connection would cover this one";
    EXPECT_FALSE(IsLoadingScene());
    CloseNotice();
    EXPECT_EQ(IsLoadingScene(), !quits) << notice;
    if (quits) EXPECT_TRUE(engine::Device::quit_requested);
    SceneChangeManager::Reset();
    tests::RunFrames(5);  // until the notice has closed
  }
}

TEST_F(LoginTest, ALostConnectionShowsOneNoticeAndThenRestarts) {
  FakeServer second(AnswerSignInWith(LoginAccepted()));
  const FakeServer first(AnswerSignInWith(LoginRedirected(second)));
  SignInWithToken(first, AuthType::Guest, "token");
  ASSERT_TRUE(WaitUntil([&] { return Network().AccountUID == 77; }));
  EXPECT_EQ(Notice(), "") << "a redirect is no lost connection";
  second.Disconnect();
  ASSERT_TRUE(WaitUntil([] { return Notice() != ""; }));
  EXPECT_EQ(Notice(), "서버와 연결이 끊어졌습니다.");
  CloseNotice();
  EXPECT_TRUE(IsLoadingScene());
  SceneChangeManager::Reset();
  tests::RunFrames(3);
  EXPECT_EQ(Notice(), "");
}

TEST_F(LoginTest, ARedirectToAClosedPortIsALostConnection) {
  const FakeServer first(AnswerSignInWith(Build<S2C_Login>({.UAID = 1, .SServerIP = "127.0.0.1", .NServerPort = 1})));
  SignInWithToken(first, AuthType::Guest, "token");
  ASSERT_TRUE(WaitUntil([] { return Notice() != ""; }));
  EXPECT_EQ(Notice(), "서버와 연결이 끊어졌습니다.");
}

TEST_F(LoginTest, RedirectsInACircleAreALostConnection) {
  int port = 0;
  const FakeServer server([&port](const Packet& packet) {
    const bool signs_in = packet.Id() == PacketId<C2S_AuthLogin>;
    return signs_in ? FakeServer::Answers{Build<S2C_Login>({.UAID = 1, .SServerIP = "127.0.0.1", .NServerPort = port})}
                    : FakeServer::Answers{};
  });
  port = server.port();
  SignInWithToken(server, AuthType::Google, "google's");
  ASSERT_TRUE(WaitUntil([] { return Notice() != ""; }));
  EXPECT_EQ(Notice(), "서버와 연결이 끊어졌습니다.");
}

TEST_F(LoginTest, PacketsOfThePreviousServerAreIgnoredAfterARedirect) {
  const FakeServer second;
  FakeServer first;
  SignInWithToken(first, AuthType::Google, "google's");
  ASSERT_TRUE(WaitForRequests(first, "C2S_Time_Sync C2S_AuthLogin"));
  std::string packet_bytes;  // sent together, so that all packets have arrived when the client handles the first one
  for (const Packet& packet : {LoginRedirected(second), LoginAccepted(), Build<S2C_User_Kick_Out>(0)}) {
    const auto frame = Frame(packet);
    packet_bytes.append(frame.begin(), frame.end());
  }
  first.Send(packet_bytes);
  ASSERT_TRUE(WaitForRequests(second, "C2S_Time_Sync C2S_AuthLogin"));
  EXPECT_EQ(Network().AccountUID, 0);
  EXPECT_EQ(Notice(), "");
}

TEST_F(LoginTest, TheClientDisconnectsIfANecessaryAnswerIsDamaged) {
  for (const std::uint16_t id : {PacketId<S2C_Login>, PacketId<S2C_User_Load_Data>, PacketId<S2C_User_Load_SubData>,
           PacketId<S2C_Battle_Zone_Enter>, PacketId<S2C_Battle_Zone_PVPBattle_Result>}) {
    const Packet answer(id, std::vector<std::uint8_t>(12, 0xFF));
    const FakeServer server(AnswerSignInWith(answer));
    SignInWithToken(server, AuthType::Google, "google's");
    ASSERT_TRUE(WaitUntil([] { return Notice() != ""; })) << Describe(answer);
    EXPECT_EQ(Notice(), "서버와 연결이 끊어졌습니다.");
    TearDown();
    SetUp();
  }
}

TEST_F(LoginTest, TheClientDisconnectsIfANecessaryAnswerIsMissing) {
  const struct {
    const char* description;
    std::function<void()> send;  // sends the request after a sign-in; null if the sign-in itself is tested
    double min_seconds;          // the notice must not appear earlier
  } cases[] = {{"to sign in", nullptr, 25}, {"to give up a battle", [] { SendBattleZoneGiveup(); }, 25},
      {"to begin a battle after the opponent has loaded", [] { SendBattleZoneLoadComplete(); }, 85}};
  for (const auto& [description, send, min_seconds] : cases) {
    SCOPED_TRACE(description);
    const FakeServer server;
    SignInWithToken(server, AuthType::Google, "google's");
    ASSERT_TRUE(WaitForRequests(server, "C2S_Time_Sync C2S_AuthLogin"));
    if (send) {
      sessions().StopAnswerTimeout();  // so that only the request below can end the connection
      send();
    }
    // Before each frame, the client gets an answer to its requests for the time. If the server sent these answers, they
    // could be late on a busy machine, which would also end the connection.
    const auto has_notice = [] {
      PacketHandler::Instance().DoAction(Build<S2C_Time_Sync>(0, 0, 1'790'000'000));
      return Notice() != "";
    };
    for (const double end = engine::Clock::real + min_seconds; engine::Clock::real < end;) {
      ASSERT_FALSE(has_notice());
      tests::RunFrames(1, 0.1f);
    }
    ASSERT_TRUE(WaitUntil(has_notice, 0.1f));
    EXPECT_EQ(Notice(), "서버와 연결이 끊어졌습니다.");
    TearDown();
    SetUp();
  }
}

TEST_F(LoginTest, ARefusedKeyLoginIsALostConnection) {
  const FakeServer second([](const Packet& packet) {
    return packet.Id() == PacketId<C2S_KeyLogin> ? FakeServer::Answers{Build<S2C_KeyLogin>(1)} : FakeServer::Answers{};
  });
  PacketHandler::Instance().DoAction(Build<S2C_ReLogin>(5, "127.0.0.1", second.port()));
  ASSERT_TRUE(WaitUntil([] { return Notice() != ""; }));
  EXPECT_EQ(Notice(), "서버와 연결이 끊어졌습니다.");
}

TEST_F(LoginTest, LinkingAGuestDeletesItsTokens) {
  for (const int result : {3, 0}) {
    device_config().SetString("GuestToken", "guest");
    device_config().SetString("SubToken", "sub");
    Network().eRequestSocialAuthType = AuthType::Apple;
    PacketHandler::Instance().DoAction(Build<S2C_Guest_Link>(result));
    EXPECT_EQ(device_config().HasKey("GuestToken"), result != 0);
    EXPECT_EQ(device_config().HasKey("SubToken"), result != 0);
    EXPECT_EQ(Network().eSocialAuthType, result == 0 ? AuthType::Apple : AuthType::None);
  }
}

TEST_F(LoginTest, TheRequestToDeleteTheAccountIsSentBeforeTheConnectionEnds) {
  const FakeServer server;
  Connect(server, {&Network(), [] {
    SendRequestAccountDrop();
    SessionManager::Reset();
  }});
  EXPECT_TRUE(WaitForRequests(server, "C2S_Time_Sync C2S_Account_Drop"));
}

}  // namespace
}  // namespace NetworkVeltrane
