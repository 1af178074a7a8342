// The events that are sent to the analytics and attribution services.
#include "tests/account/account_fixture.h"

using testing::ElementsAre;

namespace {

struct AnalyticsEventsTest : tests::AccountTest {
  static AnalyticsEventManager& analytics() { return AnalyticsEventManager::Instance(); }
  static AppsFlyerManager& attribution() { return AppsFlyerManager::Instance(); }
};

TEST_F(AnalyticsEventsTest, BattleEventsNameTheModeOfTheBattle) {
  using enum BattleZoneType;
  const struct {
    BattleZoneType zone;
    const char *entered_content, *battle_event;
  } cases[] = {{PVP_Matching, "pvp content=ai", "qm_event_pvp_ai"}, {PVE, "pve content=4", ""},
      {Coop_Friendly, "ppve content=ai", "qm_event_ppve_ai"}, {AIEventMode, "aievent content=ai", "qm_event_ai"},
      {RandomDeckMode, "randomdeckevent content=ai", "qm_event_randomdeck"},
      {DeathMatchMode, "deathmatchevent content=ai", "qm_event_deathmatch"},
      {MirrorMode, "randomdeckmirrorevent content=ai", "qm_event_randomdeckmirror"}, {None, "", ""}};
  for (const auto& [zone, entered_content, battle_event] : cases) {
    analytics().SendAE_BattleEvent(zone, /*is_matching_ai=*/true);
    analytics().SendAE_BattleEnter(zone, /*is_matching_ai=*/true, /*maze_stage=*/4, /*maze_theme=*/100);
    List<std::string> expected;
    if (*battle_event) expected.push_back("Analytics: " + std::string(battle_event));
    if (*entered_content)
      expected.push_back(
          "Analytics: select_content content_type=" + std::string(entered_content) + " qm_param_theme=100");
    EXPECT_EQ(TakeServiceCalls(), expected);
  }
}

TEST_F(AnalyticsEventsTest, ABattleResultIsReportedWithBothDecks) {
  AE_BattleResultInfo battle{
      .ClassLevel = 3, .NolloLevel = 7, .BattleType = BattleZoneType::PVE, .LastRound = 9, .IsWin = true};
  battle.DeckCardInfos = {{7, 3}, {8, 1}};
  // A maze (PVE) has no other player. So the eight cards of the other player's deck (AU_DECKCARD) are reported as 0[0].
  analytics().SendAE_BattleResult(battle);
  EXPECT_THAT(TakeServiceCalls(),
      ElementsAre("Analytics: qm_event_battleresult Class=3 Level=7 DECKCARD_1=7[3] DECKCARD_2=8[1] "
                  "AU_DECKCARD_1=0[0] AU_DECKCARD_2=0[0] AU_DECKCARD_3=0[0] AU_DECKCARD_4=0[0] "
                  "AU_DECKCARD_5=0[0] AU_DECKCARD_6=0[0] AU_DECKCARD_7=0[0] AU_DECKCARD_8=0[0] "
                  "AU_AIDATAID=0 BATTLEZONE=PVE Win=True LASTROUND=9",
          "Analytics: qm_event_battleinfo Class=3 Level=7 BATTLEZONE=PVE CARDCREATE=0 CARDDESTROY=0 "
          "USEDAUTO=False SOULCHARGE=0 Win=True AU_AIDATAID=0"));
}

TEST_F(AnalyticsEventsTest, InvalidAndDisabledEventsAreNotSent) {
  analytics().SendAE_GetCard(/*card_rating=*/0, 1);
  analytics().SendAE_GetCard(/*card_rating=*/5, 1);
  analytics().SendAE_SignUp(AuthType::Guest);
  analytics().SendAE_SignUp(AuthType::Twitter);
  EXPECT_THAT(TakeServiceCalls(), ElementsAre("Analytics: sign_up method=Twitter"));
  analytics().EnableSendEvent = false;
  analytics().SendAE_Login();
  attribution().SendAFEvent("");
  attribution().InitializeComplete = false;
  attribution().SendAFEvent("af_login");
  EXPECT_TRUE(TakeServiceCalls().empty());
}

TEST_F(AnalyticsEventsTest, ADeepLinkOpensTheShop) {
  const auto& callbacks = engine::StandIns::Instance().attribution_callbacks;
  const auto opens = [&](const Action<std::string>& callback, const char* data) {
    attribution().DeepLinkGotoActionType = AFDeepLinkActionType::None;
    callback(data);
    return attribution().DeepLinkGotoActionType == AFDeepLinkActionType::GotoShop;
  };
  EXPECT_TRUE(opens(callbacks.conversion, R"({"is_first_launch": true, "deep_link_value": "goto_shop"})"));
  EXPECT_FALSE(opens(callbacks.conversion, R"({"is_first_launch": "false", "deep_link_value": "goto_shop"})"));
  EXPECT_TRUE(opens(callbacks.app_opened, R"({"deep_link_value": "goto_shop"})"));
  EXPECT_FALSE(opens(callbacks.app_opened, R"({"deep_link_value": "goto_moon"})"));
}

}  // namespace
