#pragma once
#include <memory>

#include "engine/engine.h"
#include "engine/services.h"

enum class AdModuleActiveType { None, AdMob, CorvexAds };
enum class ADRequestType { None, Test, CardPackOpen, ChargeMazeTheme, ShopRotationChange };
enum class ADVideoPlayState { None, Play, Finish, ShowFail };

using AdResult = Action<AdModuleActiveType, bool>;  // network, and whether it has loaded a video

// A rewarded video of one ad network. The network's callbacks only change PlayState. MobileAdsManager calls
// ProcessADFinish in each frame, which then gives the reward and loads the next video.
class RewardVideo : public engine::Object {
 public:
  bool LoadAdComplete = false, IsRecvLoadFail = false;
  ADVideoPlayState PlayState{};
  ADRequestType RequestType{};  // the reward for which the current video is watched
  int UserEarnedReward = 0;
  Action<int> WatchAdCompleteCallback;

  void WatchAd(ADRequestType type, Action<int> callback);
  void ProcessADFinish();

 protected:
  RewardVideo(AdModuleActiveType network, AdResult loaded) : network_(network), loaded_(std::move(loaded)) {}
  virtual void Load() = 0;
  virtual void Show() = 0;
  void Loaded(bool done);  // called by subclasses when loading has ended

 private:
  void HandleResult();  // gives the reward, or tells the player why there is none

  const AdModuleActiveType network_;
  const AdResult loaded_;
};

class AdMobViewer : public RewardVideo {
 public:
  bool InitializeComplete = false;
  std::unique_ptr<engine::AdMob::Rewarded> RewardedAdObject;

  explicit AdMobViewer(AdResult loaded);
  bool CanShow() const { return InitializeComplete && LoadAdComplete; }

 private:
  void Load() override;
  void Show() override { RewardedAdObject->Show(); }
};

// The video of CorvexAds.
class RewardAdUnit : public RewardVideo {
 public:
  explicit RewardAdUnit(AdResult loaded);

 private:
  void Load() override;
  void Show() override;

  const std::string unit_;
};

// Creates the video of CorvexAds as soon as that network is initialized.
class CorvexAdsViewer : public engine::Object {
 public:
  bool InitializeComplete = false, TestMode = false;
  std::unique_ptr<RewardAdUnit> RewardAdUnitObject;  // empty until the network is initialized

  explicit CorvexAdsViewer(AdResult loaded);
  bool CanShow() const { return InitializeComplete && RewardAdUnitObject && RewardAdUnitObject->LoadAdComplete; }
  bool IsRecvLoadFail() const { return !RewardAdUnitObject || RewardAdUnitObject->IsRecvLoadFail; }
  void WatchAd(ADRequestType type, Action<int> callback) { RewardAdUnitObject->WatchAd(type, callback); }
  void ProcessADFinish() {
    if (RewardAdUnitObject) RewardAdUnitObject->ProcessADFinish();
  }
};
