#pragma once
#include "core/singleton_mono.h"
#include "protocol/enums.h"

// Names of events. They must not change, since the reports of the analytics service refer to them.
struct QM_AnalyticsEvent {
  static constexpr const char *BATTLE_RESULT = "qm_event_battleresult", *BATTLE_INFO = "qm_event_battleinfo",
                              *DISCONNECT_SERVER = "qm_event_disconnectserver";
  static constexpr const char *CARD_GET_C = "qm_event_getcardc", *CARD_GET_R = "qm_event_getcardr",
                              *CARD_GET_SR = "qm_event_getcardsr", *CARD_GET_SSR = "qm_event_getcardssr";
  static constexpr const char *CLASS_LEVELUP = "qm_event_classlevelup", *CARD_LEVELUP = "qm_event_cardlevelup",
                              *SEASONPASS_TIER = "qm_event_seasonpasstier", *TROPHY_REWARD = "qm_event_trophyreward";
  static constexpr const char *BATTLE_PVP_AI = "qm_event_pvp_ai", *BATTLE_PVP_PLAYER = "qm_event_pvp_player",
                              *BATTLE_PPVE_AI = "qm_event_ppve_ai", *BATTLE_PPVE_PLAYER = "qm_event_ppve_player";
  static constexpr const char *BATTLE_EVENT_AI = "qm_event_ai", *BATTLE_EVENT_RANDOMDECK = "qm_event_randomdeck",
                              *BATTLE_EVENT_DEATHMATCH = "qm_event_deathmatch",
                              *BATTLE_EVENT_RANDOMDECKMIRROR = "qm_event_randomdeckmirror";
};
struct QM_AnalyticsParam {
  static constexpr const char *VALUE = "qm_param_value", *THEME = "qm_param_theme",
                              *CLASS_LEVEL = "qm_param_classlevel", *CARD_ID = "qm_param_cardid",
                              *CARD_LEVEL = "qm_param_cardlevel", *SEASONPASS_TIER = "qm_param_seasonpasstier";
};

struct AE_CardInfo {
  int CardID = 0, CardLevel = 0;
};

struct AE_BattleResultInfo {
  int ClassLevel = 0;  // the player's class: a rank that is reached by trophies
  int NolloLevel = 0;  // the player's level
  int MapID = 0;
  ::BattleZoneType BattleType{};
  int LastRound = 0;
  bool IsWin = false;
  List<AE_CardInfo> DeckCardInfos = {};
  int CardCreateCount = 0, CardDestroyCount = 0, SoulChargeCount = 0, SoulGiveCount = 0;
  int ChangeTrophy = 0;
  bool UsedAuto = false, MatchAI = false;
  // The next two members describe the other player: the opponent or, in co-op battles, the ally. Mazes have none.
  int AnotherUserAIDataID = 0;  // the id of a computer player; 0 if the other player is a person
  List<AE_CardInfo> AnotherUserDeckCardInfos = {};
};

// Reports the player's progress to the analytics service. Nothing is sent until EnableSendEvent is set.
class AnalyticsEventManager : public CSingletonMono<AnalyticsEventManager> {
 public:
  bool EnableSendEvent = false;
  std::string UserID;

  void SetUserInfo(const std::string& uid, bool is_live_connect);
  void SendAE_Login();
  void SendAE_SignUp(AuthType sign_up_auth_type);
  void SendAE_LevelUp(int level);
  void SendAE_TutorialBegin();
  void SendAE_TutorialComplete();
  void SendAE_GetTrophy(int trophy, int class_level);
  void SendAE_EarnVirtualCurrency(const std::string& currency_name, std::int64_t value);
  void SendAE_SpendVirtualCurrency(const std::string& currency_name, std::int64_t value);
  void SendAE_Purchase(const std::string& currency_name, std::int64_t value, const std::string& product_id);
  void SendAE_BattleEnter(BattleZoneType zone_type, bool is_matching_ai, int maze_stage, int maze_theme);
  void SendAE_BattleEvent(BattleZoneType zone_type, bool is_matching_ai);
  void SendAE_BattleResult(const AE_BattleResultInfo& info);
  void SendAE_BattleInfo(const AE_BattleResultInfo& info);
  void SendAE_GetCard(int card_rating, int count);
  void SendAE_ClassLevelUp(int class_level);
  void SendAE_CardLevelUp(int card_id, int card_level);
  void SendAE_SeasonPassTier(int season_pass_tier);
  void SendAE_TrophyReward(int class_progress_reward_id);
  void SendAE_DisconnectServer(int class_level, int nollo_level);

  // Placeholders: this information is not sent to the analytics service at present.
  void SendAE_LogView(const std::string& /*ViewClass*/, const std::string& /*ViewName*/) {}
  void SetLoginTypeProperty(AuthType) {}
  void SetGrowthProperty(int /*class_level*/) {}
  void SetSeasonPassProperty(bool /*HaveSeasonPass*/) {}
  void GAEvent_Tutorial(int /*tutorialEvent*/) {}
};
