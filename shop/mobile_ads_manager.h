#pragma once
#include "core/singleton_mono.h"
#include "shop/ad_viewers.h"

// Shows videos that players watch for a reward. There are two ad networks; AdMob is used whenever it has a video ready.
class MobileAdsManager : public CSingletonMono<MobileAdsManager> {
 public:
  float PrevWatchTime = 0;  // when the last video was started, in seconds since the program's start; 0 for none
  std::unique_ptr<AdMobViewer> InAppAdModule_AdMob;
  std::unique_ptr<CorvexAdsViewer> InAppAdModule_CorvexAds;
  // The network that will show the next video, or None. This network may still be loading the video. IsEnableWatchAds
  // tells whether the video is ready.
  AdModuleActiveType CurActiveModuleType{};
  bool IsTestDevice = false;

  void Initialize();
  // Returns whether a video is ready. If `show_error_message` is true, networks that have failed to load a video try
  // again, and the player sees a notice if all networks have failed.
  bool IsEnableWatchAds(bool show_error_message);
  // Shows a video. When the player has watched it to the end, calls `callback` with the amount of the reward.
  void WatchAd(ADRequestType request_type, Action<int> callback);
  void RewardAdLoadResultCallback(AdModuleActiveType ad_module_type, bool is_loaded);
  bool IsAllInAppAdModuleLoadFail() const;

  void OnFrame() override;
  void OnDestroyed() override;

 private:
  void RetryFailedLoads();

  double last_retry_time_ = 0;  // in seconds since the program's start
};
