// Tests of the maze, the event modes, quests, and co-op battles.
#include "account/user_info_manager.h"
#include "lobby/collection_packets.h"
#include "lobby/cooperation_ui.h"
#include "progression/death_match_event_mode_ui.h"
#include "progression/event_mode_panel.h"
#include "progression/event_mode_ui.h"
#include "progression/event_mode_widgets.h"
#include "progression/maze.h"
#include "progression/maze_item.h"
#include "progression/quest_slot.h"
#include "progression/quest_ui.h"
#include "progression/quest_widgets.h"
#include "shop/card_pack_open_popup.h"
#include "tables/card_tables.h"
#include "tables/quest_tables.h"
#include "tables/text_tables.h"
#include "tests/journeys/auto_player.h"
#include "ui/item_icon.h"
#include "ui/ui_manager.h"

using tests::AutoPlayer;

namespace {

struct ModesJourney : tests::BattleJourneyFixture {
  static constexpr int Trial = 1;  // EVENTMODEDATA id of the trial, an event with a series of computer opponents

  void SetUp() override {
    game_server.Order("event 1 200 3000");  // the trial begins in 200 seconds and lasts for 3000
    BattleJourneyFixture::SetUp();
  }
  // Fills the deck with the rarest characters.
  void StrengthenDeck() const {
    constexpr int DeckSize = 8;
    auto cards = TBL::CARDDATA_TABLE::Rows();
    std::erase_if(cards, [](const auto& card) { return !card->OnOff || card->CardType != E_CARDTYPE::Character; });
    std::ranges::stable_sort(cards, std::greater(), [](const auto& card) { return card->CardRating; });
    for (int index = 0; index < DeckSize; ++index) {
      const int card = cards[index]->CardID;
      game_server.Order("give " + std::to_string(card) + " 1");
      NetworkVeltrane::UpdateUserDeck(/*deck=*/0, index, card);
    }
  }
  AutoPlayer MakeAutoPlayer() {
    return {*player, [this] { AdvanceServerAndSecondPlayer(); }};
  }
  // Opens the page of the events for the first time, and skips the guide that explains it.
  bool OpenEvents(const AutoPlayer& auto_player) {
    const auto has_guide_begun = [] { return !UI().LobbyUICanvas->touchable; };  // the guide blocks the lobby
    return player->Tap("Tabs/Row/Events") && WaitUntil(has_guide_begun) && auto_player.SkipGuide();
  }
};

TEST_F(ModesJourney, AWonMazeStageSelectsTheNextOne) {
  const AutoPlayer auto_player = MakeAutoPlayer();
  ASSERT_TRUE(auto_player.OpenModePage("Maze", "MazeUI"));
  ASSERT_TRUE(auto_player.FightFirstMazeStage());
  EXPECT_TRUE(UI().MazeUI->list[1]->toggle->on());
}

TEST_F(ModesJourney, AnAdvertAllowsThePlayerASecondChangeOfMazePerDay) {
  const AutoPlayer auto_player = MakeAutoPlayer();
  ASSERT_TRUE(auto_player.OpenModePage("Maze", "MazeUI"));
  const int theme = User().MazeThemeID;
  ASSERT_TRUE(player->Tap("MazeUI/Change") && player->Tap("CommonPopup/btn_2_ok"));
  ASSERT_TRUE(WaitUntil([&] { return User().MazeThemeID != theme && !UI().MazeUI->IsPlayThemeChangeEffect; }));
  EXPECT_EQ(User().MazeThemeChangeRemainCount, 0);
  const int old_adverts_left = User().MazeThemeChangeChargeRemainCount;
  ASSERT_TRUE(player->Tap("MazeUI/Change") && player->Tap("CommonPopup/btn_2_ok"));
  ASSERT_TRUE(WaitUntil([] { return User().MazeThemeChangeRemainCount == 1; }));
  EXPECT_EQ(User().MazeThemeChangeChargeRemainCount, old_adverts_left - 1);
  EXPECT_NE(player->program.Text("MazeUI/Change").find('1'), std::string::npos);
}

TEST_F(ModesJourney, AnEventCanOnlyBePlayedBetweenItsStartAndItsEnd) {
  const AutoPlayer auto_player = MakeAutoPlayer();
  StrengthenDeck();
  ASSERT_TRUE(OpenEvents(auto_player));
  const Ref<EventModeItem> tile = UI().LobbyEventModePanel->GetEventModeItem(Trial);
  Network().SendRequestNowServerTime();
  EXPECT_FALSE(tile->EnablePlayEventMode());
  // The Korean text means "starts in 1 minute 30 seconds".
  EXPECT_TRUE(WaitUntil([&] { return *tile->RemainTimeText->text == "1분 30초 후 시작"; }, 120));
  ASSERT_TRUE(WaitUntil([&] { return tile->EnablePlayEventMode(); }, 120));
  engine::Input::Tap(tile->object());
  ASSERT_TRUE(auto_player.WaitForPage("EventModeUI"));
  ASSERT_TRUE(player->Tap("EventModeUI/Ways/Enter") && auto_player.FightAndReturnTo("EventModeUI"));

  const int gold = User().m_iGold;
  EventModeUI& page = *UI().LobbyAIEventModeUI;
  EXPECT_TRUE(page.RewardItemList[1]->OnImage->active()) << "the next opponent is selected";
  engine::Input::Tap(page.RewardItemList[0]->ActiveItemIcon->object());
  ASSERT_TRUE(player->Tap("RewardUI/Close"));
  EXPECT_GT(User().m_iGold, gold);
  EXPECT_FALSE(page.EnterBattleOff->active());
  game_server.Order("advance 3000");
  Network().SendRequestNowServerTime();
  ASSERT_TRUE(WaitUntil([&] { return page.EnterBattleOff->active(); }));
  player->program.Tap("EventModeUI/Close");
  ASSERT_TRUE(player->WaitForLobby());
  EXPECT_EQ(*UI().LobbyEventModePanel->GetEventModeItem(Trial)->RemainTimeText->text, TBL::Text("EventMode_End"));
}

TEST_F(ModesJourney, AnOpenEventPageContinuesWithTheNextSeason) {
  constexpr int DeathMatch = 2;  // id of this event in the table EVENTMODEDATA
  const AutoPlayer auto_player = MakeAutoPlayer();
  ASSERT_TRUE(OpenEvents(auto_player));
  engine::Input::Tap(UI().LobbyEventModePanel->GetEventModeItem(DeathMatch)->object());
  ASSERT_TRUE(auto_player.WaitForPage("DeathMatchModeUI"));
  const DeathMatchEventModeUI& page = *UI().LobbyDeathMatchEventModeUI;
  const DateTime old_end = page.CurrentEventModeInfo->EndTime;
  EXPECT_EQ(old_end, User().SeasonEndTime);
  const TimeSpan left = old_end - Network().ServerClock();
  game_server.Order("advance " + std::to_string(static_cast<int>(left.TotalSeconds()) + 1));
  ASSERT_TRUE(WaitUntil([&] { return page.CurrentEventModeInfo->EndTime > old_end; }));
  EXPECT_EQ(page.CurrentEventModeInfo->EndTime, User().SeasonEndTime);
  tests::RunFrames(1);
  EXPECT_TRUE(page.EnterBattleOn->active());
}

TEST_F(ModesJourney, ACompletedQuestGivesItsReward) {
  const auto quest = [] { return User().UserQuestInfoData->QuestInfoList.at(0); };
  ASSERT_TRUE(player->Tap("Sides/Quest") && WaitUntil([this] { return player->program.Shows("QuestUI"); }));
  const auto slot = [] { return First(UI().questUI->QuestSlotList, &QuestSlot::slotID, 0); };
  EXPECT_EQ(quest()->QuestState, QuestState::Doing);
  EXPECT_FALSE(slot()->Icon->IsOpen);
  game_server.Order("finish");  // completes all quests
  ASSERT_TRUE(WaitUntil([&] { return slot()->Icon->IsOpen; }));
  EXPECT_EQ(UI().questUI->QuestSlotList[0], slot()) << "the completed quest comes first";
  const int old_gold = User().m_iGold, old_points = User().m_iQuestPoint;
  const auto row = TBL::QUESTDATA_TABLE::FindById(quest()->QuestID);
  engine::Input::Tap(slot()->Icon->object());
  ASSERT_TRUE(player->Tap("RewardUI/Close"));
  EXPECT_EQ(quest()->QuestState, QuestState::Waiting);
  EXPECT_EQ(User().m_iGold, old_gold + row->RewardAmount);
  EXPECT_EQ(User().m_iQuestPoint, old_points + row->QuestRewardPoint);
  const std::string points_label = "QuestUI/Card/Pack/Gauge/Text";
  EXPECT_TRUE(
      WaitUntil([&] { return player->program.Text(points_label) == std::to_string(row->QuestRewardPoint) + "/100"; }));
}

TEST_F(ModesJourney, RoundsClearedWithAPartnerEarnACardPack) {
  setenv(tests::VersionFileVariable, patch_server.VersionFileAddress().c_str(), 1);
  AutoPlayer auto_player = MakeAutoPlayer();
  auto_player.at_each_second = [advance_server_and_partner = auto_player.at_each_second] {
    advance_server_and_partner();
    const auto battle = BattleManager::Current();
    // In co-op battles, the enemy's life gauge shows the partner's life.
    if (battle && battle->battleUI && battle->battleUI->BattleEndEffectObject)
      EXPECT_EQ(battle->battleUI->PrevMyEnergyValue + battle->battleUI->PrevEnemyEnergyValue, 0)
          << "a lost round must empty both partners' life gauges before the end of the battle is announced";
  };
  ASSERT_TRUE(auto_player.OpenModePage("Coop", "CooperationUI"));
  int cleared_rounds = 0;
  // The test needs at least one cleared round. But the partners lose about one battle in thirty in the first round,
  // because they draw weak cards. So the test plays up to four battles.
  for (int battle = 0; battle < 4 && cleared_rounds == 0; ++battle) {
    second_player = std::make_unique<tests::SecondProcess>("Partner.*");
    ASSERT_TRUE(second_player->WaitForPause() && player->Tap("CooperationUI/Ways/Quick") &&
                auto_player.FightAndReturnTo("CooperationUI"));
    EXPECT_TRUE(RunSecondPlayerToEnd());
    cleared_rounds = std::atoi(second_player->last_message.c_str());
    EXPECT_EQ(User().CurrentCooperationClearedRound, cleared_rounds);
  }
  EXPECT_GT(cleared_rounds, 0);

  // The cleared rounds that the player can exchange for a card pack. A reference, because each battle changes them.
  const int& collected_rounds = User().CurrentTotalCooperationClearedRound;
  const int needed_rounds = UI().CooperationModeUI->EnableRecvCoopRewardClearRound;
  while (collected_rounds < needed_rounds)
    ASSERT_TRUE(GetMatchedWithComputer("CooperationUI/Ways/Quick") && auto_player.FightAndReturnTo("CooperationUI"));
  const int old_rounds = collected_rounds, old_gold = User().m_iGold;
  tests::RunFrames(30);  // the button refuses presses until the gauge has reached the new number of rounds
  ASSERT_TRUE(player->Tap("CooperationUI/Bags/Claim"));
  ASSERT_TRUE(WaitUntil([] { return UI().cardPackOpenPopup && UI().cardPackOpenPopup->object().Shown(); }));
  EXPECT_EQ(collected_rounds, old_rounds - needed_rounds);
  EXPECT_TRUE(player->CloseRewards());
  EXPECT_GT(User().m_iGold, old_gold);
  EXPECT_TRUE(player->program.Shows("CooperationUI"));
}
// Plays the partner in the test above, which runs this test in a second process. Disabled, because it can't run alone.
TEST(Partner, DISABLED_PlaysToTheEnd) {
  tests::Player player{std::getenv(tests::VersionFileVariable)};
  ASSERT_TRUE(player.EnterLobbyAsNewGuest() && AutoPlayer{player}.OpenModePage("Coop", "CooperationUI"));
  ASSERT_TRUE(player.Tap("CooperationUI/Ways/Quick") && player.WaitForAnswers());
  const AutoPlayer auto_player{player, tests::SecondProcess::Pause};
  ASSERT_TRUE(auto_player.FightAndReturnTo("CooperationUI"));
  tests::SecondProcess::SendMessage(std::to_string(User().CurrentCooperationClearedRound));
}

}  // namespace
