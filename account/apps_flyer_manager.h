#pragma once
#include "core/singleton_mono.h"

enum class AFDeepLinkActionType { None, GotoShop, GotoDeck };

// Names that the reports are built on.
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

// Attribution: which events, and which link, brought the player.
class AppsFlyerManager : public CSingletonMono<AppsFlyerManager> {
 public:
  bool InitializeComplete = false;
  AFDeepLinkActionType DeepLinkGotoActionType{};  // what the lobby has yet to open
  std::string InstallLink;                        // for friends who don't have the game yet

  void Initialize();
  // Dropped before the start of the service, as one without a name is.
  void SendAFEvent(const std::string& EventName, const Members<std::string>& EventValues = {});
  // Unless the device remembers under that key that it was sent.
  void SendAFEventOnce(
      const std::string& key, const std::string& EventName, const Members<std::string>& EventValues = {});
  void SetDeepLinkActionType(const std::string& DeepLinkValue);

  // What the service tells, as a text that it can read itself.
  void onConversionDataSuccess(const std::string& conversionData);
  void onConversionDataFail(const std::string& error);
  void onAppOpenAttribution(const std::string& attributionData);
  void onAppOpenAttributionFailure(const std::string& error);

  void OnDestroyed() override;
  void OnQuit() override;
};
