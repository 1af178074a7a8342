#include "account/analytics_event_manager.h"

#include "engine/format.h"
#include "engine/services.h"

COMPONENT(AnalyticsEventManager, Component) {}

using engine::Analytics, engine::Format, engine::ToText;
using Events = QM_AnalyticsEvent;
using Param = QM_AnalyticsParam;
using Parameters = List<Analytics::Parameter>;

static void Send(const std::string& event, const Parameters& parameters = {}) {
  if (AnalyticsEventManager::Instance().EnableSendEvent) engine::Services::Analytics().Log(event, parameters);
}

void AnalyticsEventManager::SetUserInfo(const std::string& uid, bool /*is_live_connect*/) {
  if (!uid.empty()) UserID = uid;
}

void AnalyticsEventManager::SendAE_Login() { Send(Analytics::Login); }

void AnalyticsEventManager::SendAE_SignUp(AuthType sign_up_auth_type) {
  if (sign_up_auth_type > AuthType::Guest) Send(Analytics::SignUp, {{Analytics::Method, ToText(sign_up_auth_type)}});
}

void AnalyticsEventManager::SendAE_LevelUp(int level) { Send(Analytics::LevelUp, {{Analytics::Level, level}}); }
void AnalyticsEventManager::SendAE_TutorialBegin() { Send(Analytics::TutorialBegin); }
void AnalyticsEventManager::SendAE_TutorialComplete() { Send(Analytics::TutorialComplete); }

void AnalyticsEventManager::SendAE_GetTrophy(int trophy, int class_level) {
  Send(Analytics::PostScore, {{Analytics::Score, trophy}, {Param::CLASS_LEVEL, class_level}});
}

void AnalyticsEventManager::SendAE_EarnVirtualCurrency(const std::string& currency_name, std::int64_t value) {
  Send(Analytics::EarnVirtualCurrency, {{Analytics::VirtualCurrencyName, currency_name}, {Analytics::Value, value}});
}

void AnalyticsEventManager::SendAE_SpendVirtualCurrency(const std::string& currency_name, std::int64_t value) {
  Send(Analytics::SpendVirtualCurrency, {{Analytics::VirtualCurrencyName, currency_name}, {Analytics::Value, value}});
}

void AnalyticsEventManager::SendAE_Purchase(
    const std::string& currency_name, std::int64_t value, const std::string& product_id) {
  Send(Analytics::Purchase,
      {{Analytics::Currency, currency_name}, {Analytics::Value, value}, {Analytics::TransactionId, product_id}});
}

// ---- battles ----

static std::string ModeName(BattleZoneType type) {
  switch (type) {
    case BattleZoneType::PVP_Friendly:
    case BattleZoneType::PVP_Matching: return "pvp";
    case BattleZoneType::PVE: return "pve";
    case BattleZoneType::Coop_Friendly:
    case BattleZoneType::Coop_Matching: return "ppve";
    case BattleZoneType::AIEventMode: return "aievent";
    case BattleZoneType::RandomDeckMode: return "randomdeckevent";
    case BattleZoneType::MirrorMode: return "randomdeckmirrorevent";
    case BattleZoneType::DeathMatchMode: return "deathmatchevent";
    default: return "";
  }
}

void AnalyticsEventManager::SendAE_BattleEnter(
    BattleZoneType zone_type, bool is_matching_ai, int maze_stage, int maze_theme) {
  const std::string mode = ModeName(zone_type);
  if (mode.empty()) return;
  const std::string other_player = is_matching_ai ? "ai" : "user";
  const std::string content = IsMaze(zone_type) ? ToText(maze_stage) : other_player;
  Send(Analytics::SelectContent,
      {{Analytics::ContentType, mode}, {Analytics::Content, content}, {Param::THEME, maze_theme}});
}

void AnalyticsEventManager::SendAE_BattleEvent(BattleZoneType zone_type, bool is_matching_ai) {
  switch (zone_type) {
    case BattleZoneType::PVP_Friendly:
    case BattleZoneType::PVP_Matching: Send(is_matching_ai ? Events::BATTLE_PVP_AI : Events::BATTLE_PVP_PLAYER); break;
    case BattleZoneType::Coop_Friendly:
    case BattleZoneType::Coop_Matching:
      Send(is_matching_ai ? Events::BATTLE_PPVE_AI : Events::BATTLE_PPVE_PLAYER);
      break;
    case BattleZoneType::AIEventMode: Send(Events::BATTLE_EVENT_AI); break;
    case BattleZoneType::RandomDeckMode: Send(Events::BATTLE_EVENT_RANDOMDECK); break;
    case BattleZoneType::DeathMatchMode: Send(Events::BATTLE_EVENT_DEATHMATCH); break;
    case BattleZoneType::MirrorMode: Send(Events::BATTLE_EVENT_RANDOMDECKMIRROR); break;
    default: break;
  }
}

static void AddDeck(Parameters& parameters, std::string_view name_format, const List<AE_CardInfo>& cards) {
  for (int number = 1; const AE_CardInfo& card : cards)
    parameters.emplace_back(Format(name_format, number++), Format("{0}[{1}]", card.CardID, card.CardLevel));
}

void AnalyticsEventManager::SendAE_BattleResult(const AE_BattleResultInfo& info) {
  Parameters parameters{{"Class", info.ClassLevel}, {"Level", info.NolloLevel}};
  AddDeck(parameters, "DECKCARD_{0}", info.DeckCardInfos);
  const List<AE_CardInfo>& other_deck = info.AnotherUserDeckCardInfos;
  const List<AE_CardInfo> empty_deck(8);
  AddDeck(parameters, "AU_DECKCARD_{0}", other_deck.empty() ? empty_deck : other_deck);
  parameters.emplace_back("AU_AIDATAID", ToText(info.AnotherUserAIDataID));
  parameters.emplace_back("BATTLEZONE", ToText(info.BattleType));
  parameters.emplace_back("Win", ToText(info.IsWin));
  parameters.emplace_back("LASTROUND", ToText(info.LastRound));
  Send(Events::BATTLE_RESULT, parameters);
  SendAE_BattleInfo(info);
}

void AnalyticsEventManager::SendAE_BattleInfo(const AE_BattleResultInfo& info) {
  Send(Events::BATTLE_INFO,
      {{"Class", info.ClassLevel}, {"Level", info.NolloLevel}, {"BATTLEZONE", ToText(info.BattleType)},
          {"CARDCREATE", ToText(info.CardCreateCount)}, {"CARDDESTROY", ToText(info.CardDestroyCount)},
          {"USEDAUTO", ToText(info.UsedAuto)}, {"SOULCHARGE", ToText(info.SoulChargeCount)},
          {"Win", ToText(info.IsWin)}, {"AU_AIDATAID", ToText(info.AnotherUserAIDataID)}});
}

// ---- progress ----

void AnalyticsEventManager::SendAE_GetCard(int card_rating, int count) {
  static constexpr const char* ByRating[] = {
      Events::CARD_GET_C, Events::CARD_GET_R, Events::CARD_GET_SR, Events::CARD_GET_SSR};
  if (card_rating >= 1 && card_rating <= 4) Send(ByRating[card_rating - 1], {{Analytics::Value, count}});
}

void AnalyticsEventManager::SendAE_ClassLevelUp(int class_level) {
  Send(Events::CLASS_LEVELUP, {{Param::CLASS_LEVEL, class_level}});
}

void AnalyticsEventManager::SendAE_CardLevelUp(int card_id, int card_level) {
  Send(Events::CARD_LEVELUP, {{Param::CARD_ID, card_id}, {Param::CARD_LEVEL, card_level}});
}

void AnalyticsEventManager::SendAE_SeasonPassTier(int season_pass_tier) {
  Send(Events::SEASONPASS_TIER, {{Param::SEASONPASS_TIER, season_pass_tier}});
}

void AnalyticsEventManager::SendAE_TrophyReward(int class_progress_reward_id) {
  Send(Events::TROPHY_REWARD, {{Param::VALUE, class_progress_reward_id}});
}

void AnalyticsEventManager::SendAE_DisconnectServer(int /*class_level*/, int /*nollo_level*/) {
  Send(Events::DISCONNECT_SERVER);
}
