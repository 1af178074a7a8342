#pragma once
#include <memory>

#include "engine/engine.h"
#include "engine/services.h"

enum class AdModuleActiveType { None, AdMob, CorvexAds };
enum class ADRequestType { None, Test, CardPackOpen, ChargeMazeTheme, ShopRotationChange };
enum class ADVideoPlayState { None, Play, Finish, ShowFail };

// The arguments are the ad network, and whether it has loaded a video.
using AdLoadCallback = Action<AdModuleActiveType, bool>;

// Plays the rewarded videos of one ad network. The network's callbacks only store how a video ended. ProcessADFinish,
// which runs in each frame, then gives the player the reward.
class RewardVideoPlayer : public engine::Object {
 public:
  bool LoadAdComplete = false, IsRecvLoadFail = false;
  ADVideoPlayState PlayState{};
  ADRequestType RequestType{};  // what the player gets for watching the current video
  int UserEarnedReward = 0;     // amount of the reward; 0 unless the player has watched the video to the end
  Action<int> WatchAdCompleteCallback;

  void WatchAd(ADRequestType type, Action<int> callback);
  void ProcessADFinish();  // after a video, gives the reward and loads the next video
  void RetryFailedLoad() {
    if (IsRecvLoadFail) Load();
  }

 protected:
  RewardVideoPlayer(AdModuleActiveType network, AdLoadCallback on_load_ended)
      : network_(network), on_load_ended_(std::move(on_load_ended)) {}
  virtual void Load() = 0;
  virtual void Show() = 0;
  void OnLoadEnded(bool success);

 private:
  void GiveRewardOrShowError();

  const AdModuleActiveType network_;
  const AdLoadCallback on_load_ended_;
};

class AdMobViewer : public RewardVideoPlayer {
 public:
  bool InitializeComplete = false;
  std::unique_ptr<engine::AdMob::Rewarded> RewardedAdObject;

  explicit AdMobViewer(AdLoadCallback on_load_ended);
  bool CanShow() const { return InitializeComplete && LoadAdComplete; }

 private:
  void Load() override;
  void Show() override { RewardedAdObject->Show(); }
};

// Plays the videos of the CorvexAds network.
class RewardAdUnit : public RewardVideoPlayer {
 public:
  explicit RewardAdUnit(AdLoadCallback on_load_ended);

 private:
  void Load() override;
  void Show() override;

  const std::string ad_unit_id_;
};

// Initializes the CorvexAds network, and then creates the RewardAdUnit that plays its videos.
class CorvexAdsViewer : public engine::Object {
 public:
  bool InitializeComplete = false, TestMode = false;
  std::unique_ptr<RewardAdUnit> RewardAdUnitObject;  // null until the network is initialized

  explicit CorvexAdsViewer(AdLoadCallback on_load_ended);
  bool CanShow() const { return InitializeComplete && RewardAdUnitObject && RewardAdUnitObject->LoadAdComplete; }
  bool IsRecvLoadFail() const { return !RewardAdUnitObject || RewardAdUnitObject->IsRecvLoadFail; }
  void WatchAd(ADRequestType type, Action<int> callback) { RewardAdUnitObject->WatchAd(type, callback); }
  void ProcessADFinish() {
    if (RewardAdUnitObject) RewardAdUnitObject->ProcessADFinish();
  }
  void RetryFailedLoad();  // repeats what has failed: the network's initialization, or the loading of a video

 private:
  void Initialize();

  const AdLoadCallback on_load_ended_;
  bool has_failed_to_initialize_ = false;
};
