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

// ---- common to AdMob and CorvexAds ----

void RewardVideoPlayer::OnLoadEnded(bool success) {
  LoadAdComplete = success;
  IsRecvLoadFail = !success;
  on_load_ended_(network_, success);
}

void RewardVideoPlayer::WatchAd(ADRequestType type, Action<int> callback) {
  if (!LoadAdComplete || type == ADRequestType::None || PlayState != ADVideoPlayState::None) return;
  RequestType = type;
  WatchAdCompleteCallback = callback;
  UserEarnedReward = 0;
  PlayState = ADVideoPlayState::Play;
  AppInit::ShowFrameLog = false;  // hides the frame rate, which would cover the video
  Show();
}

void RewardVideoPlayer::ProcessADFinish() {
  if (PlayState != ADVideoPlayState::Finish && PlayState != ADVideoPlayState::ShowFail) return;
  engine::Guarded([this] { GiveRewardOrShowError(); });
  AppInit::ShowFrameLog = User().UserGameOptionInfo.Game_ShowFPS;
  PlayState = ADVideoPlayState::None;
  RequestType = ADRequestType::None;
  WatchAdCompleteCallback = nullptr;
  UserEarnedReward = 0;
  LoadAdComplete = false;
  Load();
}

void RewardVideoPlayer::GiveRewardOrShowError() {
  const bool is_admob = network_ == AdModuleActiveType::AdMob;
  const std::string error_title = TBL::Text("Popup_Advert_Error");
  const auto show_notice = [&](const std::string& title, const std::string& format) {
    const std::string name = is_admob ? "AdMob" : "CorvexAD";
    CommonPopup::ShowNotice(
        engine::Format("{0}[{1}]", title, name), engine::Format(format, RequestType, UserEarnedReward));
  };
  if (PlayState == ADVideoPlayState::ShowFail) {
    show_notice(error_title, TBL::Text("Popup_Advert_Failed"));
    return;
  }
  if (UserEarnedReward < 1) {
    if (is_admob)  // with CorvexAds, this is no error: the player has skipped the video
      show_notice(error_title, TBL::Text("Popup_Advert_NoReward"));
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
  show_notice(error_title, TBL::Text("Popup_Advert_Lost"));
}

// ---- AdMob ----

AdMobViewer::AdMobViewer(AdLoadCallback on_load_ended)
    : RewardVideoPlayer(AdModuleActiveType::AdMob, std::move(on_load_ended)) {
  engine::Services::AdMob().Initialize({this, [this] {
    InitializeComplete = true;
    Load();
  }});
}

void AdMobViewer::Load() {
  const std::string ad_unit_id = Config().AdMob_AdUnitID;
  if (ad_unit_id.empty()) return;
  RewardedAdObject = engine::Services::AdMob().Create(ad_unit_id);
  RewardedAdObject->Loaded.Add({this, [this] { OnLoadEnded(true); }});
  RewardedAdObject->FailedToLoad.Add({this, [this](const std::string& error) {
    if (!error.empty()) OnLoadEnded(false);
  }});
  RewardedAdObject->FailedToShow.Add({this, [this] { PlayState = ADVideoPlayState::ShowFail; }});
  RewardedAdObject->Closed.Add({this, [this] { PlayState = ADVideoPlayState::Finish; }});
  RewardedAdObject->Earned.Add({this, [this](std::optional<double> amount) {
    UserEarnedReward = static_cast<int>(std::clamp(amount.value_or(0), 0., 1e9));
  }});
  RewardedAdObject->Load();
}

// ---- CorvexAds ----

CorvexAdsViewer::CorvexAdsViewer(AdLoadCallback on_load_ended) : on_load_ended_(std::move(on_load_ended)) {
  Initialize();
}

void CorvexAdsViewer::Initialize() {
  has_failed_to_initialize_ = false;
  engine::Services::CorvexAds().Initialize(Config().CorvexAds_GameID, TestMode, {this, [this](bool success) {
    InitializeComplete = success;
    has_failed_to_initialize_ = !success;
    if (success && !RewardAdUnitObject) RewardAdUnitObject = std::make_unique<RewardAdUnit>(on_load_ended_);
  }});
}

void CorvexAdsViewer::RetryFailedLoad() {
  if (RewardAdUnitObject)
    RewardAdUnitObject->RetryFailedLoad();
  else if (has_failed_to_initialize_)
    Initialize();
}

RewardAdUnit::RewardAdUnit(AdLoadCallback on_load_ended)
    : RewardVideoPlayer(AdModuleActiveType::CorvexAds, std::move(on_load_ended)),
      ad_unit_id_(Config().CorvexAds_AdUnitID) {
  Load();
}

void RewardAdUnit::Load() {
  engine::Services::CorvexAds().Load(ad_unit_id_, {this, [this](const std::string& loaded_unit, bool success) {
    if (!success || loaded_unit == ad_unit_id_) OnLoadEnded(success);
  }});
}

void RewardAdUnit::Show() {
  using engine::CorvexAds;
  engine::Services::CorvexAds().Show(
      ad_unit_id_, {this, [this](const std::string& shown_unit, CorvexAds::Shown result) {
    if (result == CorvexAds::Shown::Failed) {
      PlayState = ADVideoPlayState::ShowFail;
      return;
    }
    if (shown_unit != ad_unit_id_) return;
    UserEarnedReward = result == CorvexAds::Shown::Completed;
    PlayState = ADVideoPlayState::Finish;
  }});
}
