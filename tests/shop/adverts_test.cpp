#include "app/app_init.h"
#include "engine/services_stand_ins.h"
#include "shop/mobile_ads_manager.h"
#include "tests/lobby/screens.h"

using engine::StandIns;
using tests::Frames;

struct AdvertsTest : tests::Screens {
  static inline int rewards = 0;
  static MobileAdsManager& adverts() { return MobileAdsManager::Instance(); }

  void SetUp() override {
    Screens::SetUp();
    StandIns::Reset();
    rewards = 0;
    adverts().Initialize();
    Frames(5);
  }
  static void Watch(ADRequestType type = ADRequestType::CardPackOpen) {
    adverts().PrevWatchTime = 0;
    adverts().WatchAd(type, type == ADRequestType::Test ? nullptr : Action<int>([](int) { ++rewards; }));
    Frames(5);
  }
};

TEST_F(AdvertsTest, OnlyAVideoWatchedToTheEndGivesTheReward) {
  struct Case {
    AdModuleActiveType network;
    bool shows;
    std::optional<double> reward;
    int rewards;
    std::string notice;
  };
  const std::string no_reward = "광고 시청 보상정보가 확인되지않았습니다.\n[Info:CardPackOpen/0]",
                    failed = "광고 출력에 오류가발생하였습니다.\n잠시 후에 다시 시도하세요.";
  const Case cases[] = {{AdModuleActiveType::AdMob, true, 1, 1, ""},
      {AdModuleActiveType::AdMob, true, {}, 0, no_reward}, {AdModuleActiveType::AdMob, false, 1, 0, failed},
      {AdModuleActiveType::CorvexAds, true, 1, 1, ""}, {AdModuleActiveType::CorvexAds, true, {}, 0, ""},
      {AdModuleActiveType::CorvexAds, false, 1, 0, failed}};
  for (const Case& one : cases) {
    rewards = 0;
    AppInit::ShowFrameLog = User().UserGameOptionInfo.Game_ShowFPS = true;
    EXPECT_EQ(adverts().CurActiveModuleType, AdModuleActiveType::AdMob);  // chosen whenever it has a video
    adverts().CurActiveModuleType = one.network;
    StandIns::Instance().ads_show = one.shows;
    StandIns::Instance().reward = one.reward;
    Watch();
    EXPECT_EQ(rewards, one.rewards);
    EXPECT_EQ(Notice(), one.notice);
    EXPECT_TRUE(AppInit::ShowFrameLog);
    EXPECT_TRUE(adverts().IsEnableWatchAds(false));  // the next video is loaded
    CloseNotice();
    Frames(5);
  }
  AppInit::ShowFrameLog = false;
}

TEST_F(AdvertsTest, TheNextVideoHasToWait) {
  Watch();
  Frames(119);  // 12.4 s since it began
  adverts().WatchAd(ADRequestType::CardPackOpen, [](int) { ++rewards; });
  EXPECT_EQ(Notice(), "잠시 후에 다시 시도하세요.\n[약 17초 남음]");
  EXPECT_EQ(rewards, 1);

  StandIns::Instance().ads_load = false;
  Watch();
  CloseNotice();
  adverts().CurActiveModuleType = AdModuleActiveType::CorvexAds;
  Watch();
  EXPECT_FALSE(adverts().IsEnableWatchAds(true));
  EXPECT_EQ(Notice(), "광고 로드에 실패하였습니다.\n잠시 후 다시 시도해 주세요.");
}
