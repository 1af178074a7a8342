#include "shop/mobile_ads_manager.h"

#include "engine/format.h"
#include "tables/text_tables.h"
#include "ui/common_popup.h"

COMPONENT(MobileAdsManager, Component) {}

static constexpr float MinInterval = 30;     // least number of seconds between the starts of two videos
static constexpr double RetryInterval = 30;  // least number of seconds between two retries after videos failed to load

void MobileAdsManager::Initialize() {
  CurActiveModuleType = AdModuleActiveType::None;
  IsTestDevice = false;
  const AdLoadCallback on_load_ended{
      this, [this](AdModuleActiveType network, bool success) { RewardAdLoadResultCallback(network, success); }};
  InAppAdModule_AdMob = std::make_unique<AdMobViewer>(on_load_ended);
  InAppAdModule_CorvexAds = std::make_unique<CorvexAdsViewer>(on_load_ended);
}

void MobileAdsManager::OnDestroyed() {
  PrevWatchTime = 0;
  InAppAdModule_AdMob.reset();
  InAppAdModule_CorvexAds.reset();
}

// Called when an ad network has loaded a video, or has failed to. Chooses the network that will show the next video.
void MobileAdsManager::RewardAdLoadResultCallback(AdModuleActiveType, bool) {
  if (InAppAdModule_AdMob && InAppAdModule_AdMob->CanShow())
    CurActiveModuleType = AdModuleActiveType::AdMob;
  else if (InAppAdModule_CorvexAds && InAppAdModule_CorvexAds->CanShow())
    CurActiveModuleType = AdModuleActiveType::CorvexAds;
  else
    CurActiveModuleType = AdModuleActiveType::None;
}

bool MobileAdsManager::IsAllInAppAdModuleLoadFail() const {
  return (!InAppAdModule_AdMob || InAppAdModule_AdMob->IsRecvLoadFail) &&
         (!InAppAdModule_CorvexAds || InAppAdModule_CorvexAds->IsRecvLoadFail());
}

void MobileAdsManager::RetryFailedLoads() {
  const bool has_failed = (InAppAdModule_AdMob && InAppAdModule_AdMob->IsRecvLoadFail) ||
                          (InAppAdModule_CorvexAds && InAppAdModule_CorvexAds->IsRecvLoadFail());
  if (!has_failed || engine::Clock::real - last_retry_time_ < RetryInterval) return;
  last_retry_time_ = engine::Clock::real;
  if (InAppAdModule_AdMob) InAppAdModule_AdMob->RetryFailedLoad();
  if (InAppAdModule_CorvexAds) InAppAdModule_CorvexAds->RetryFailedLoad();
}

bool MobileAdsManager::IsEnableWatchAds(bool show_error_message) {
  if (show_error_message) RetryFailedLoads();
  if (show_error_message && IsAllInAppAdModuleLoadFail()) {
    CommonPopup::ShowNotice(TBL::Text("Popup_Warning_Withdrawal_Title"), TBL::Text("Popup_Advert_NotLoaded"));
    return false;
  }
  if (CurActiveModuleType == AdModuleActiveType::None) return false;
  return CurActiveModuleType == AdModuleActiveType::AdMob ? InAppAdModule_AdMob->CanShow()
                                                          : InAppAdModule_CorvexAds->CanShow();
}

void MobileAdsManager::WatchAd(ADRequestType request_type, Action<int> callback) {
  if (request_type == ADRequestType::None || !IsEnableWatchAds(/*show_error_message=*/false)) return;
  const auto now = static_cast<float>(engine::Clock::real);
  if (const float seconds_left = MinInterval - (now - PrevWatchTime); PrevWatchTime > 0 && seconds_left > 0) {
    CommonPopup::ShowNotice(TBL::Text("Button_Advertisement"),
        engine::Format(TBL::Text("Popup_Advert_Wait"), std::max(1, static_cast<int>(seconds_left))));
    return;
  }
  PrevWatchTime = now;
  if (CurActiveModuleType == AdModuleActiveType::AdMob)
    InAppAdModule_AdMob->WatchAd(request_type, callback);
  else
    InAppAdModule_CorvexAds->WatchAd(request_type, callback);
}

void MobileAdsManager::OnFrame() {
  if (InAppAdModule_AdMob) InAppAdModule_AdMob->ProcessADFinish();
  if (InAppAdModule_CorvexAds) InAppAdModule_CorvexAds->ProcessADFinish();
}
