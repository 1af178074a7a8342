#pragma once
#include "core/singleton_mono.h"
#include "shop/ad_viewers.h"

// Videos that players watch for a reward. Of two networks the first one is asked whenever it has a video.
class MobileAdsManager : public CSingletonMono<MobileAdsManager> {
 public:
  float PrevWatchTime = 0;  // when the last one was started, in seconds; 0 for none
  std::unique_ptr<AdMobViewer> InAppAdModule_AdMob;
  std::unique_ptr<CorvexAdsViewer> InAppAdModule_CorvexAds;
  AdModuleActiveType CurActiveModuleType{};  // which has a video ready
  bool IsTestDevice = false;

  void Initialize();
  bool IsEnableWatchAds(bool ShowErrorMessage);
  void WatchAd(ADRequestType RequestType, Action<int> callback);  // with the reward's amount
  void RewardAdLoadResultCallback(AdModuleActiveType AdModuleType, bool LoadSuccess);
  bool IsAllInAppAdModuleLoadFail() const;

  void OnFrame() override;
  void OnDestroyed() override;
};
