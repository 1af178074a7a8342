#pragma once
#include "core/singleton_mono.h"
#include "shop/ad_viewers.h"

// Shows videos that players watch for a reward. Of the two networks, AdMob is preferred whenever it has a video.
class MobileAdsManager : public CSingletonMono<MobileAdsManager> {
 public:
  float PrevWatchTime = 0;  // real time at which the last video was started; 0 for none
  std::unique_ptr<AdMobViewer> InAppAdModule_AdMob;
  std::unique_ptr<CorvexAdsViewer> InAppAdModule_CorvexAds;
  AdModuleActiveType CurActiveModuleType{};  // network that has a video ready
  bool IsTestDevice = false;

  void Initialize();
  bool IsEnableWatchAds(bool ShowErrorMessage);
  void WatchAd(ADRequestType RequestType, Action<int> callback);  // `callback` gets the reward's amount
  void RewardAdLoadResultCallback(AdModuleActiveType AdModuleType, bool LoadSuccess);
  bool IsAllInAppAdModuleLoadFail() const;

  void OnFrame() override;
  void OnDestroyed() override;
};
