#pragma once
#include "core/singleton_mono.h"
#include "shop/ad_viewers.h"

// Shows videos that players watch for a reward. There are two ad networks; AdMob is used whenever it has a video ready.
class MobileAdsManager : public CSingletonMono<MobileAdsManager> {
 public:
  float PrevWatchTime = 0;  // when the last video was started, in real seconds since the program's start; 0 for none
  std::unique_ptr<AdMobViewer> InAppAdModule_AdMob;
  std::unique_ptr<CorvexAdsViewer> InAppAdModule_CorvexAds;
  AdModuleActiveType CurActiveModuleType{};  // network of the next video, chosen when loading a video has ended
  bool IsTestDevice = false;

  void Initialize();
  bool IsEnableWatchAds(bool ShowErrorMessage);
  void WatchAd(ADRequestType RequestType, Action<int> callback);  // `callback` gets the reward's amount
  void RewardAdLoadResultCallback(AdModuleActiveType AdModuleType, bool LoadSuccess);
  bool IsAllInAppAdModuleLoadFail() const;

  void OnFrame() override;
  void OnDestroyed() override;
};
