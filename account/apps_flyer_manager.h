#pragma once
#include "core/singleton_mono.h"

enum class AFDeepLinkActionType { None, GotoShop, GotoDeck };

// Names of events. Reports depend on them, so they must not change.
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

// Reports the player's milestones to the attribution service, and learns from it which link led the player to the game.
class AppsFlyerManager : public CSingletonMono<AppsFlyerManager> {
 public:
  bool InitializeComplete = false;
  AFDeepLinkActionType DeepLinkGotoActionType{};  // page that a link names; None once the lobby has opened it
  std::string InstallLink;                        // link for friends who don't have the game yet

  void Initialize();
  // Ignored if the service has not started, or if the name is empty.
  void SendAFEvent(const std::string& EventName, const StringMap<std::string>& EventValues = {});
  // Sends the event only once on each device, which then stores a mark under `key`.
  void SendAFEventOnce(
      const std::string& key, const std::string& EventName, const StringMap<std::string>& EventValues = {});
  void SetDeepLinkActionType(const std::string& DeepLinkValue);

  // Callbacks of the service. Their data is a text for its ParseData.
  void onConversionDataSuccess(const std::string& conversionData);
  void onConversionDataFail(const std::string& error);
  void onAppOpenAttribution(const std::string& attributionData);
  void onAppOpenAttributionFailure(const std::string& error);

  void OnDestroyed() override;
  void OnQuit() override;
};
