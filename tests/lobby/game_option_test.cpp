#include "lobby/game_option.h"

#include "account/naver_game_manager.h"
#include "app/app_init.h"
#include "core/device_config_manager.h"
#include "engine/services_stand_ins.h"
#include "protocol/account_generated.h"
#include "protocol/quest_generated.h"
#include "protocol/shop_generated.h"
#include "tests/lobby/screens.h"

using engine::StandIns, NetworkVeltrane::C2S_User_Setting_Change;
using tests::RunFrames;

struct GameOptionTest : tests::Screens {
  tests::FakeServer server;

  void SetUp() override {
    Screens::SetUp();
    StandIns::Reset();
    Connect(server);
    Screens::Open();
  }
  static GameOption& Show(GameOptionTab tab) {
    UI().ShowGameOptionUI(tab);
    RunFrames(2);
    return *UI().GameOptionUI;
  }
  static void Press(const std::string& path) { Tap(*UI().GameOptionUI->object().Find("Card/" + path)); }
};

TEST_F(GameOptionTest, OpeningAndClosingTheWindowChangesNothing) {
  User().UserGameOptionInfo.Game_BGMSoundVolume = 59;  // a slider at 59 % gives 58.999996, which must not become 58
  User().UserGameOptionInfo.Push_Season = true;
  const GameOptionInfo old_options = User().UserGameOptionInfo;
  for (const GameOptionTab tab : {GameOptionTab::Game, GameOptionTab::Push, GameOptionTab::Auth}) {
    Show(tab).OnClick_Close();
    RunFrames(20);
    EXPECT_EQ(User().UserGameOptionInfo, old_options);
  }
}

TEST_F(GameOptionTest, ChangesApplyAtOnceAndAreSavedWhenTheWindowCloses) {
  const GameOption& window = Show(GameOptionTab::Game);
  Press("Game/Rate/30");
  EXPECT_EQ(engine::Device::frame_rate, 30);
  Press("Game/Shake/Off");
  Press("Game/ShowRate/On");
  EXPECT_TRUE(AppInit::ShowFrameLog);
  window.GameMenu_EffectSoundSlider->Set(0.999f);
  EXPECT_EQ(*window.GameMenu_EffectSound_VolumeText->text, "99");
  EXPECT_FLOAT_EQ(Sounds().UIAudioSource->volume, 0.99f);
  Press("Game/Music/Speaker");
  EXPECT_TRUE(Sounds().BGMAudioSource->mute);
  Press("PushTab");
  Press("Push/All/On");
  EXPECT_TRUE(window.PushMenu_Toggle_SeasonPush[0]->on());
  Press("Push/Season/Off");
  for (const auto& toggle : window.PushMenu_Toggle_AllPush) EXPECT_FALSE(toggle->on()) << "some are on, some are off";
  EXPECT_EQ(User().UserGameOptionInfo.Game_FixedFrame, 60);  // the account's options only change when the window closes
  Press("Close");

  const GameOptionInfo& saved = User().UserGameOptionInfo;
  EXPECT_EQ(saved, (GameOptionInfo{.Game_FixedFrame = 30,
                       .Game_ScreenShake = false,
                       .Game_ShowFPS = true,
                       .Game_EffectSoundVolume = 99,
                       .Game_BGMSoundVolume = 0,
                       .Push_Event = true,
                       .Push_Night = true,
                       .Push_CardPackUnLock = true}));
  EXPECT_EQ(DeviceConfigManager::Instance().GetInt("EFFECTSOUNDVOL", 0), 99);
  ASSERT_TRUE(WaitUntil([&] { return server.Names().ends_with("C2S_User_Setting_Change"); }));
  const auto changes = server.Last().Read<C2S_User_Setting_Change>();
  ASSERT_EQ(changes->StSettingInfoList().size(), 2u) << "Push_Event and Push_Night; the server does not store Push_All";
  AppInit::ShowFrameLog = false;
}

// On a slow connection, the player can open the window before the server answers a purchase.
TEST_F(GameOptionTest, JewelsThatAreSpentWhileTheWindowIsOpenAreSubtractedAtOnce) {
  using namespace NetworkVeltrane;
  const GameOption& window = Show(GameOptionTab::Game);
  constexpr int Jewels = 2;  // item id
  const RecordList<ItemInfo> price{{.ItemID = Jewels, .ItemCount = -10}};
  User().m_iJewel = 100;
  Receive<S2C_User_Shop_Rotate>(0, ShopType::Bonus, PackageType::None, price);
  EXPECT_EQ(*window.CashValueText->text, "90") << "new offers in the shop";
  Receive<S2C_User_SeasonPass_Unlock>(0, price);
  EXPECT_EQ(*window.CashValueText->text, "80") << "a tier of the season pass";
}

TEST_F(GameOptionTest, TheSpeakerIconShowsTheVolume) {
  const auto visible_speakers = [](const GameOption& window) {
    std::string visible;
    for (const auto& speaker : window.GameMenu_BGMSound_SpeakerSteps) visible += speaker->active() ? '1' : '0';
    return visible;
  };
  const std::pair<int, const char*> cases[] = {
      {0, "000"}, {1, "100"}, {32, "100"}, {33, "010"}, {66, "010"}, {67, "001"}, {100, "001"}};
  for (const auto& [volume, visible] : cases) {
    User().UserGameOptionInfo.Game_BGMSoundVolume = volume;
    EXPECT_EQ(visible_speakers(Show(GameOptionTab::Game)), visible) << volume;
  }
}

TEST_F(GameOptionTest, CardPackNotificationsCanBeSwitchedOff) {
  AddPack(10101, Now, Now + 600);
  lobby().SetAvatarCardPack();
  EXPECT_EQ(StandIns::Instance().notifications.size(), 1u);
  for (const bool on : {false, true}) {
    Show(GameOptionTab::Push);
    Press(on ? "Push/Bag/On" : "Push/Bag/Off");
    Press("Close");
    RunFrames(2);
    EXPECT_EQ(StandIns::Instance().notifications.size(), on ? 1u : 0u);
  }
}

// ---- the account ----

TEST_F(GameOptionTest, GuestsCanLinkTheirAccountAndOthersMustSignInAgain) {
  struct Case {
    AuthType current_provider;
    const char* pressed;
    Ref<SceneObject> GameOption::* opened_panel;  // null if nothing opens
  };
  // Nothing opens for the current provider, or if the player is not signed in (None).
  const Case cases[] = {{AuthType::Guest, "Google", &GameOption::LinkSocialPopupObject},
      {AuthType::Guest, "Guest", nullptr}, {AuthType::Google, "Google", nullptr},
      {AuthType::Google, "Apple", &GameOption::SocialLoginPopupObject},
      {AuthType::Google, "Guest", &GameOption::SocialLoginPopupObject}, {AuthType::None, "Twitter", nullptr}};
  for (const auto& [current_provider, pressed, opened_panel] : cases) {
    Network().eSocialAuthType = current_provider;
    GameOption& window = Show(GameOptionTab::Auth);
    Press(std::string("Account/") + pressed);
    EXPECT_EQ(window.TouchBlock->active(), opened_panel != nullptr) << pressed;
    if (opened_panel) EXPECT_TRUE((window.*opened_panel)->active()) << pressed;
  }
}

TEST_F(GameOptionTest, ALinkedGuestSeesTheNewProviderAtOnce) {
  Network().eSocialAuthType = AuthType::Guest;
  GameOption& window = Show(GameOptionTab::Auth);
  window.OnClickAppleLogin();
  window.OnClickLinkSocialPopup_Ok();
  ASSERT_TRUE(WaitUntil([&] { return server.Names().ends_with("C2S_Guest_Link"); }));
  Receive<NetworkVeltrane::S2C_Guest_Link>(0);
  EXPECT_TRUE(window.AuthMenu_AppleLoginCheck->active());
  EXPECT_EQ(*window.MessageText->text, "계정연동이 정상적으로 처리되었습니다.");
}

TEST_F(GameOptionTest, TheWaitEndsIfTheProviderNeverAnswers) {
  Network().eSocialAuthType = AuthType::Guest;
  StandIns::Instance().never_answers = true;
  GameOption& window = Show(GameOptionTab::Auth);
  window.OnClickGoogleLogin();
  window.OnClickLinkSocialPopup_Ok();
  RunFrames(100, 1);
  EXPECT_TRUE(UI().IsWaiting());
  RunFrames(100, 1);
  EXPECT_FALSE(UI().IsWaiting());
}

TEST_F(GameOptionTest, TheWaitEndsIfTheServerAnswersLateOrNever) {
  Network().eSocialAuthType = AuthType::Guest;
  DeviceConfigManager::Instance().SetString("GuestToken", "guest");
  GameOption& window = Show(GameOptionTab::Auth);
  window.OnClickAppleLogin();
  window.OnClickLinkSocialPopup_Ok();
  EXPECT_TRUE(UI().IsWaiting());
  Run(16);
  EXPECT_FALSE(UI().IsWaiting());
  EXPECT_EQ(Notice(), "계정을 확인할 수 없습니다.\n잠시 후 다시 시도해 주세요.");
  Receive<NetworkVeltrane::S2C_Guest_Link>(0);
  EXPECT_TRUE(DeviceConfigManager::Instance().HasKey("GuestToken")) << "the player still signs in as a guest";
}

TEST_F(GameOptionTest, ACancelledSignInDoesNotEndALaterWait) {
  Network().eSocialAuthType = AuthType::Guest;
  StandIns::Instance().sign_in_outcome = engine::Outcome::Cancelled;
  GameOption& window = Show(GameOptionTab::Auth);
  window.OnClickGoogleLogin();
  window.OnClickLinkSocialPopup_Ok();
  ASSERT_TRUE(WaitUntil([] { return !UI().IsWaiting(); }));
  UI().IsWaiting(true);
  RunFrames(200, 1);
  EXPECT_TRUE(UI().IsWaiting());
}

TEST_F(GameOptionTest, TheTimeLimitOfARefusedLinkDoesNotEndTheWaitForTheNextLink) {
  Network().eSocialAuthType = AuthType::Guest;
  GameOption& window = Show(GameOptionTab::Auth);
  window.OnClickAppleLogin();
  window.OnClickLinkSocialPopup_Ok();
  ASSERT_TRUE(WaitUntil([&] { return server.Names().ends_with("C2S_Guest_Link"); }));
  Run(8);
  server.Send(NetworkVeltrane::Build<NetworkVeltrane::S2C_Guest_Link>(3));
  ASSERT_TRUE(WaitUntil([] { return !UI().IsWaiting(); }));
  // The second link gets no answer. The time limit of the first link passes now, but must not end the wait for the
  // second one.
  StandIns::Instance().never_answers = true;
  window.OnClickGoogleLogin();
  window.OnClickLinkSocialPopup_Ok();
  Run(8);
  EXPECT_TRUE(UI().IsWaiting());
}

TEST_F(GameOptionTest, ASecondCouponIsNotSentBeforeTheServerAnswers) {
  GameOption& window = Show(GameOptionTab::Auth);
  for (const char* code : {"", "WELCOME", "gift-7 "}) {  // the text field turns "gift-7 " into "GIFT7"
    window.OnClickOpenCouponPopup();
    EXPECT_EQ(window.CouponPopup_Input->text(), "");
    Run(1);
    window.CouponPopup_Input->Type(code);
    window.OnClickCouponPopup_Ok();
  }
  ASSERT_TRUE(WaitUntil([&] { return server.Names().ends_with("C2S_User_Coupon_Update"); }));
  EXPECT_EQ(server.Names(), "C2S_Time_Sync C2S_User_Coupon_Update");
  EXPECT_EQ(window.CouponPopup_Input->text(), "GIFT7") << "a code that was not sent must stay in the text field";
  EXPECT_TRUE(window.CouponPopup_Input->shown());
  const std::pair<int, const char*> answers[] = {{0, "보상을 우편함으로 보냈습니다."}, {1, "잘못된 쿠폰 번호입니다."},
      {2, "이미 사용한 쿠폰입니다."}, {7, "쿠폰을 확인하지 못했습니다. 잠시 후 다시 시도해주세요.--[7]"}};
  for (const auto& [result, text] : answers) {
    Receive<NetworkVeltrane::S2C_User_Coupon_Update>(result);
    EXPECT_EQ(*window.MessageText->text, text);
  }
}

TEST_F(GameOptionTest, AnotherLanguageNeedsAConfirmationAndRestartsTheGame) {
  GameOption& window = Show(GameOptionTab::Auth);
  const auto choose = [&](SystemLanguage language) {
    window.OnClickLanguagePopup_Open();
    window.OnClickLanguagePopup_Select(language);
    window.OnClickLanguagePopup_Close();
  };
  choose(SystemLanguage::Korean);
  EXPECT_EQ(Notice(), "");
  choose(SystemLanguage::English);
  EXPECT_NE(Notice(), "");
  CloseNotice();
  EXPECT_EQ(*window.AuthMenu_CurLanguageText->text, "한국어");
  choose(SystemLanguage::English);
  RunFrames(20);
  window.CurrentOptionInfo->Game_EffectSoundVolume = 7;
  Popups().PopupList.back()->OnClick_OK();
  EXPECT_EQ(DeviceConfigManager::Instance().GetInt("EFFECTSOUNDVOL", 0), 7);
  EXPECT_EQ(DeviceConfigManager::Instance().GetInt("USE_LANGUAGETYPE", 0), static_cast<int>(SystemLanguage::English));
  EXPECT_TRUE(IsLoadingScene());
}

TEST_F(GameOptionTest, EscapeClosesAPanelBeforeTheWindow) {
  GameOption& window = Show(GameOptionTab::Auth);
  window.OnClickLanguagePopup_Open();
  window.OnClickLanguagePopup_Select(SystemLanguage::English);
  Popups().CloseLastPopup();
  EXPECT_FALSE(window.LanguagePopupObject->active());
  EXPECT_TRUE(window.IsShow());
  EXPECT_EQ(*window.AuthMenu_CurLanguageText->text, "한국어");
  Popups().CloseLastPopup();
  EXPECT_FALSE(window.IsShow());
}

TEST_F(GameOptionTest, SigningOutSavesChangedOptions) {
  GameOption& window = Show(GameOptionTab::Auth);
  window.CurrentOptionInfo->Game_EffectSoundVolume = 7;
  window.OnClickLogoutPopup_Ok();
  EXPECT_EQ(DeviceConfigManager::Instance().GetInt("EFFECTSOUNDVOL", 0), 7);
}

TEST_F(GameOptionTest, ChangedOptionsAreSavedIfTheGameEndsOrTheSceneChanges) {
  const auto saved_volume = [] { return DeviceConfigManager::Instance().GetInt("EFFECTSOUNDVOL", 0); };
  GameOption& window = Show(GameOptionTab::Game);
  window.CurrentOptionInfo->Game_EffectSoundVolume = 7;
  window.OnQuit();
  EXPECT_EQ(saved_volume(), 7);
  window.CurrentOptionInfo->Game_EffectSoundVolume = 8;
  Popups().RemovePopupAll();  // as when the scene changes, for example at the beginning of a battle
  EXPECT_EQ(saved_volume(), 8);
}

// The server moves the player to another server before it has handled the request to delete the account. The client
// must then send the request to the new server, and restart the game only after that.
TEST_F(GameOptionTest, TheRequestToDeleteAnAccountIsRepeatedAfterAServerChange) {
  using namespace NetworkVeltrane;
  const tests::FakeServer next_server([](const Packet& packet) -> tests::FakeServer::Answers {
    if (packet.Id() == PacketId<C2S_KeyLogin>) return {Build<S2C_KeyLogin>(0)};
    if (packet.Id() == PacketId<C2S_Time_Sync>) return {Build<S2C_Time_Sync>(0, 0, Now)};
    return {};
  });
  DeviceConfigManager::Instance().SetString("GuestToken", "guest");
  GameOption& window = Show(GameOptionTab::Auth);
  window.CurrentOptionInfo->Push_Night = true;
  window.OnClickLeavePopup_Ok();
  const std::string requests = "C2S_User_Setting_Change C2S_Account_Drop";
  EXPECT_TRUE(WaitUntil([&] { return server.Names().ends_with(requests); }));
  EXPECT_TRUE(DeviceConfigManager::Instance().HasKey("GuestToken")) << "the account still exists";
  EXPECT_FALSE(IsLoadingScene());

  Receive<S2C_ReLogin>(5, "127.0.0.1", next_server.port());
  EXPECT_TRUE(WaitUntil(IsLoadingScene, 0.1f));
  SceneChangeManager::Reset();  // cancels the restart, which this test doesn't need
  EXPECT_NE(next_server.Names().find(requests), std::string::npos) << next_server.Names();
  EXPECT_FALSE(DeviceConfigManager::Instance().HasKey("GuestToken"));
}

// ---- the lounge, which is a website for players ----

TEST_F(GameOptionTest, TheLoungeIsOnlyEnabledInKorea) {
  static int close_count = 0;
  NaverGameManager& lounge = NaverGameManager::Instance();
  for (const char* country : {"", "kr", "US", "KR"}) {
    StandIns::Instance().country = country;
    lounge.Initialize();
    close_count = 0;
    lounge.OpenNaverGameBanner(NaverGameBanner::Inspect, [] { ++close_count; });
    RunFrames(2);
    const bool is_korea = country == std::string("KR");
    EXPECT_EQ(lounge.EnableNaverGame, is_korea);
    EXPECT_EQ(close_count, is_korea ? 1 : 0) << "the callback only runs if the lounge has opened";
  }
  lounge.OpenNaverGameBanner(NaverGameBanner::Home, nullptr);  // must not call the callback of the previous banner
  RunFrames(2);
  EXPECT_EQ(close_count, 1);
}
