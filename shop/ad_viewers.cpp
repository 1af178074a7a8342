#include "shop/ad_viewers.h"

#include "account/user_info_manager.h"
#include "app/app_init.h"
#include "core/service_config.h"
#include "engine/format.h"
#include "tables/text_tables.h"
#include "ui/common_popup.h"

struct AdvertConfig {
  std::string AdMob_AdUnitID, CorvexAds_GameID, CorvexAds_AdUnitID;
};
RECORD(AdvertConfig, AdMob_AdUnitID, CorvexAds_GameID, CorvexAds_AdUnitID)

static AdvertConfig Config() { return ServiceConfig<AdvertConfig>("advert_config"); }

// ---- common to both networks ----

void RewardVideo::Loaded(bool done) {
  LoadAdComplete = done;
  IsRecvLoadFail = !done;
  loaded_(network_, done);
}

void RewardVideo::WatchAd(ADRequestType type, Action<int> callback) {
  if (!LoadAdComplete || type == ADRequestType::None || PlayState != ADVideoPlayState::None) return;
  RequestType = type;
  WatchAdCompleteCallback = callback;
  UserEarnedReward = 0;
  PlayState = ADVideoPlayState::Play;
  AppInit::ShowFrameLog = false;  // the frame log would cover the video
  Show();
}

void RewardVideo::ProcessADFinish() {
  if (PlayState != ADVideoPlayState::Finish && PlayState != ADVideoPlayState::ShowFail) return;
  engine::Guarded([this] { HandleResult(); });
  AppInit::ShowFrameLog = User().UserGameOptionInfo.Game_ShowFPS;
  PlayState = ADVideoPlayState::None;
  RequestType = ADRequestType::None;
  WatchAdCompleteCallback = nullptr;
  UserEarnedReward = 0;
  LoadAdComplete = false;
  Load();
}

void RewardVideo::HandleResult() {
  const bool is_admob = network_ == AdModuleActiveType::AdMob;
  const std::string error = TBL::Text("Popup_Advert_Error", "오류");
  const auto show_notice = [&](const std::string& title, const std::string& text) {
    const std::string name = is_admob ? "AdMob" : "CorvexAD";
    CommonPopup::ShowNotice(
        engine::Format("{0}[{1}]", title, name), engine::Format(text, RequestType, UserEarnedReward));
  };
  if (PlayState == ADVideoPlayState::ShowFail) {
    show_notice(
        error, TBL::Text("Popup_Advert_Failed", "광고 출력에 오류가발생하였습니다.\n잠시 후에 다시 시도하세요."));
    return;
  }
  if (UserEarnedReward < 1) {  // CorvexAds reports this for a skipped video, which is no error
    if (is_admob)
      show_notice(
          error, TBL::Text("Popup_Advert_NoReward", "광고 시청 보상정보가 확인되지않았습니다.\n[Info:{0}/{1}]"));
    return;
  }
  if (WatchAdCompleteCallback) {
    WatchAdCompleteCallback(UserEarnedReward);
    return;
  }
  if (RequestType == ADRequestType::Test) {
    show_notice("광고 테스트", "광고 시청 보상처리[테스트]\n[Reward:{1}]");
    return;
  }
  show_notice(
      error, TBL::Text("Popup_Advert_Lost",
                 "광고 시청 보상처리에 오류가 발생하였습니다.\n이용에 불편을 드려 대단히 죄송합니다.\n운영팀에 문의 "
                 "바랍니다.\n[Info:{0}/{1}]"));
}

// ---- AdMob ----

AdMobViewer::AdMobViewer(AdResult loaded) : RewardVideo(AdModuleActiveType::AdMob, std::move(loaded)) {
  engine::Services::AdMob().Initialize({this, [this] {
    InitializeComplete = true;
    Load();
  }});
}

void AdMobViewer::Load() {
  const std::string unit = Config().AdMob_AdUnitID;
  if (unit.empty()) return;
  RewardedAdObject = engine::Services::AdMob().Create(unit);
  RewardedAdObject->Loaded.Add({this, [this] { Loaded(true); }});
  RewardedAdObject->FailedToLoad.Add({this, [this](const std::string& error) {
    if (!error.empty()) Loaded(false);
  }});
  RewardedAdObject->FailedToShow.Add({this, [this] { PlayState = ADVideoPlayState::ShowFail; }});
  RewardedAdObject->Closed.Add({this, [this] { PlayState = ADVideoPlayState::Finish; }});
  RewardedAdObject->Earned.Add({this, [this](std::optional<double> amount) {
    UserEarnedReward = static_cast<int>(std::clamp(amount.value_or(0), 0., 1e9));
  }});
  RewardedAdObject->Load();
}

// ---- CorvexAds ----

CorvexAdsViewer::CorvexAdsViewer(AdResult loaded) {
  engine::Services::CorvexAds().Initialize(Config().CorvexAds_GameID, TestMode, {this, [this, loaded](bool done) {
    InitializeComplete = done;
    if (done && !RewardAdUnitObject) RewardAdUnitObject = std::make_unique<RewardAdUnit>(loaded);
  }});
}

RewardAdUnit::RewardAdUnit(AdResult loaded)
    : RewardVideo(AdModuleActiveType::CorvexAds, std::move(loaded)), unit_(Config().CorvexAds_AdUnitID) {
  Load();
}

void RewardAdUnit::Load() {
  engine::Services::CorvexAds().Load(unit_, {this, [this](const std::string& unit, bool done) {
    if (!done || unit == unit_) Loaded(done);
  }});
}

void RewardAdUnit::Show() {
  using engine::CorvexAds;
  engine::Services::CorvexAds().Show(unit_, {this, [this](const std::string& unit, CorvexAds::Shown shown) {
    if (shown == CorvexAds::Shown::Failed) PlayState = ADVideoPlayState::ShowFail;
    if (shown == CorvexAds::Shown::Failed || unit != unit_) return;
    UserEarnedReward = shown == CorvexAds::Shown::Completed;
    PlayState = ADVideoPlayState::Finish;
  }});
}
