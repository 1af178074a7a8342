#include "app/app_init.h"
#include "engine/services_stand_ins.h"
#include "shop/mobile_ads_manager.h"
#include "tests/lobby/screens.h"

using engine::StandIns;
using tests::RunFrames;

struct AdvertsTest : tests::Screens {
  static inline int reward_count = 0;
  static MobileAdsManager& adverts() { return MobileAdsManager::Instance(); }

  void SetUp() override {
    Screens::SetUp();
    StandIns::Reset();
    reward_count = 0;
    adverts().Initialize();
    RunFrames(5);
  }
  static void Watch() {
    adverts().PrevWatchTime = 0;
    adverts().WatchAd(ADRequestType::CardPackOpen, [](int) { ++reward_count; });
    RunFrames(5);
  }
};

TEST_F(AdvertsTest, OnlyAVideoWatchedToTheEndGivesTheReward) {
  struct Case {
    AdModuleActiveType network;
    bool can_show;
    std::optional<double> reported_reward;  // by the advertising network; empty if the player skips the video
    int reward_count;
    std::string notice;
  };
  const std::string no_reward = "광고 시청 보상정보가 확인되지않았습니다.\n[Info:CardPackOpen/0]",
                    failed = "광고 출력에 오류가발생하였습니다.\n잠시 후에 다시 시도하세요.";
  const Case cases[] = {{AdModuleActiveType::AdMob, true, 1, 1, ""},
      {AdModuleActiveType::AdMob, true, {}, 0, no_reward}, {AdModuleActiveType::AdMob, false, 1, 0, failed},
      {AdModuleActiveType::CorvexAds, true, 1, 1, ""}, {AdModuleActiveType::CorvexAds, true, {}, 0, ""},
      {AdModuleActiveType::CorvexAds, false, 1, 0, failed}};
  for (const Case& test_case : cases) {
    reward_count = 0;
    AppInit::ShowFrameLog = User().UserGameOptionInfo.Game_ShowFPS = true;
    EXPECT_EQ(adverts().CurActiveModuleType, AdModuleActiveType::AdMob);  // AdMob is preferred to CorvexAds
    adverts().CurActiveModuleType = test_case.network;
    StandIns::Instance().can_show_ads = test_case.can_show;
    StandIns::Instance().reward = test_case.reported_reward;
    Watch();
    EXPECT_EQ(reward_count, test_case.reward_count);
    EXPECT_EQ(Notice(), test_case.notice);
    EXPECT_TRUE(AppInit::ShowFrameLog) << "the frame log is only hidden during the video";
    EXPECT_TRUE(adverts().IsEnableWatchAds(/*show_error_message=*/false)) << "the next video has been loaded";
    CloseNotice();
    RunFrames(5);
  }
  AppInit::ShowFrameLog = false;
}

// While no advert is available, players may press the advert button repeatedly. The client must not send a request to
// the advertising networks for each press.
TEST_F(AdvertsTest, NetworksWithoutAnAdvertAreAskedAgainTwiceAMinute) {
  const auto is_request = [](const std::string& call) {
    return call.starts_with("AdMob: load") || call.starts_with("CorvexAds: ");
  };
  const auto press_and_count_requests = [&](int seconds) {
    StandIns::Instance().calls.clear();
    for (int i = 0; i < seconds; ++i, RunFrames(10)) adverts().IsEnableWatchAds(/*show_error_message=*/true);
    return std::ranges::count_if(StandIns::Instance().calls, is_request);
  };
  RunFrames(300);
  for (const bool can_initialize : {true, false}) {
    StandIns::Instance().can_load_ads = false;
    StandIns::Instance().can_initialize_ads = can_initialize;
    adverts().Initialize();
    RunFrames(300);
    EXPECT_EQ(press_and_count_requests(59), can_initialize ? 4 : 2)
        << "two requests to each network, but none to AdMob before it is initialized";
    StandIns::Instance().can_load_ads = StandIns::Instance().can_initialize_ads = true;
    RunFrames(300);
    press_and_count_requests(1);
    EXPECT_TRUE(adverts().IsEnableWatchAds(/*show_error_message=*/false));
  }
  EXPECT_EQ(press_and_count_requests(60), 0) << "a network that has an advert is not asked for another one";
}

TEST_F(AdvertsTest, WatchingTooSoonOrWithoutALoadedVideoShowsANotice) {
  Watch();
  // With the 5 frames in Watch, 12.4 seconds have passed since the advert. The next advert is allowed after 30 seconds.
  RunFrames(119);
  adverts().WatchAd(ADRequestType::CardPackOpen, [](int) { ++reward_count; });
  EXPECT_EQ(Notice(), "잠시 후에 다시 시도하세요.\n[약 17초 남음]");
  EXPECT_EQ(reward_count, 1);

  // Each network shows the video that it has already loaded, and then can't load another one.
  StandIns::Instance().can_load_ads = false;
  Watch();
  CloseNotice();
  adverts().CurActiveModuleType = AdModuleActiveType::CorvexAds;
  Watch();
  EXPECT_FALSE(adverts().IsEnableWatchAds(/*show_error_message=*/true));
  EXPECT_EQ(Notice(), "광고 로드에 실패하였습니다.\n잠시 후 다시 시도해 주세요.");
}
