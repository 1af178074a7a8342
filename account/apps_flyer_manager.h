#pragma once
#include "core/singleton_mono.h"

enum class AFDeepLinkActionType { None, GotoShop, GotoDeck };

// Names of events. They must not change, since reports at AppsFlyer refer to them.
struct AFEvent {
  static constexpr const char *FIRST_MAZE_CLEAR = "af_qmec_firstmazeclear",
                              *FIRST_COOP_CLEAR = "af_qmec_firstcoopclear",
                              *COOP_27ROUND_CLEAR = "af_qmec_coop27roundclear",
                              *MAZE_HARD_CLEAR = "af_qmec_mazehardclear",
                              *FIRST_BATTLE_COMPLETE = "af_qmec_firstbattlecomplete",
                              *FIRST_BATTLE_LOSE = "af_qmec_firstbattlelose",
                              *CLASS_1_COMPLETE = "af_qmec_class1complete",
                              *FIRST_GET_SSRCARD = "af_qmec_firstgetssrcard",
                              *FIRST_CARD_LEVEL5 = "af_qmec_firstcardlevel5",
                              *FIRST_CARD_LEVEL9 = "af_qmec_firstcardlevel9", *CLASS_LEVELUP = "af_qmec_classlevelup",
                              *FIRST_POST_GET = "af_qmec_firstpostget",
                              *FIRST_RECV_CLASSPROGRESS_REWARD = "af_qmec_firstrecvclassprogressreward",
                              *FIRST_SEASONPASSTIER_CLEAR = "af_qmec_firstseasonpasstierclear",
                              *FIRST_OPEN_CARDPACK = "af_qmec_firstopencardpack";
};

// Connects the game with AppsFlyer, a service that finds out which advert or link led the player to the game. The game
// reports the player's milestones to this service.
class AppsFlyerManager : public CSingletonMono<AppsFlyerManager> {
 public:
  bool InitializeComplete = false;
  // Set when the player has followed a link to a page of the game. The lobby opens this page, and resets the member.
  AFDeepLinkActionType DeepLinkGotoActionType{};
  std::string InstallLink;  // address from which invited friends can install the game

  void Initialize();
  // Does nothing if the service has not started or the name is empty.
  void SendAFEvent(const std::string& event_name, const StringMap<std::string>& event_values = {});
  // Sends the event only once on each device. `key` is the device setting that stores whether the event was sent. If
  // the service has not started, the event is lost.
  void SendAFEventOnce(
      const std::string& key, const std::string& event_name, const StringMap<std::string>& event_values = {});
  void SetDeepLinkActionType(const std::string& deep_link_value);

  // AppsFlyer calls these functions. `conversion_data` describes the advert or link that led the player to install the
  // game. `attribution_data` describes the link that has just opened the installed game.
  void onConversionDataSuccess(const std::string& conversion_data);
  void onConversionDataFail(const std::string& error);
  void onAppOpenAttribution(const std::string& attribution_data);
  void onAppOpenAttributionFailure(const std::string& error);

  void OnDestroyed() override;
  void OnQuit() override;
};
