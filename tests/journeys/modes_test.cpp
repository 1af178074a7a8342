// Game modes besides duels. Each begins on its page and leads back to it.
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
#include "tests/journeys/person.h"
#include "ui/item_icon.h"
#include "ui/ui_manager.h"

using NetworkVeltrane::NetworkManager, tests::Person;

namespace {

struct ModesJourney : tests::BattleJourney {
  static constexpr int Trial = 1;

  void SetUp() override {
    game.Order("event 1 200 3000");
    BattleJourney::SetUp();
  }
  // Fills the deck with the rarest characters.
  void GetsStrong() const {
    constexpr int Places = 8;
    auto cards = TBL::CARDDATA_TABLE::Rows();
    std::erase_if(cards, [](const auto& card) { return !card->OnOff || card->CardType != E_CARDTYPE::Character; });
    std::ranges::stable_sort(cards, std::greater(), [](const auto& card) { return card->CardRating; });
    for (int place = 0; place < Places; ++place) {
      const int card = cards[place]->CardID;
      game.Order("give " + std::to_string(card) + " 1");
      NetworkVeltrane::UpdateUserDeck(0, place, card);
    }
  }
  Person person() {
    return {*player, [this] { AwaitNextSecond(); }};
  }
};

TEST_F(ModesJourney, WhoWinsAStageOfTheMazeFindsTheNextOne) {
  const Person person = this->person();
  ASSERT_TRUE(person.Opens("Maze", "MazeUI"));
  ASSERT_TRUE(person.FightsFirstStage());
  EXPECT_TRUE(UI().MazeUI->list[1]->toggle->on());
}

TEST_F(ModesJourney, AfterTheDaysChangeOfMazeAnAdvertBuysAnother) {
  const Person person = this->person();
  ASSERT_TRUE(person.Opens("Maze", "MazeUI"));
  const int theme = User().MazeThemeID;
  ASSERT_TRUE(player->Tap("MazeUI/Change") && player->Tap("CommonPopup/btn_2_ok"));
  ASSERT_TRUE(Until([&] { return User().MazeThemeID != theme && !UI().MazeUI->IsPlayThemeChangeEffect; }));
  EXPECT_EQ(User().MazeThemeChangeRemainCount, 0);
  const int charges = User().MazeThemeChangeChargeRemainCount;
  ASSERT_TRUE(player->Tap("MazeUI/Change") && player->Tap("CommonPopup/btn_2_ok"));
  ASSERT_TRUE(Until([] { return User().MazeThemeChangeRemainCount == 1; }));
  EXPECT_EQ(User().MazeThemeChangeChargeRemainCount, charges - 1);
  EXPECT_NE(player->program.Text("MazeUI/Change").find('1'), std::string::npos);
}

TEST_F(ModesJourney, AnEventIsWaitedForFoughtAndOver) {
  const Person person = this->person();
  GetsStrong();
  ASSERT_TRUE(
      player->Tap("Tabs/Row/Events") && Until([] { return !UI().LobbyUICanvas->touchable; }) && person.SkipsGuide());
  const Ref<EventModeItem> tile = UI().LobbyEventModePanel->GetEventModeItem(Trial);
  Network().SendRequestNowServerTime();
  EXPECT_FALSE(tile->EnablePlayEventMode());
  EXPECT_TRUE(Until([&] { return *tile->RemainTimeText->text == "1분 30초 후 시작"; }, 120));
  ASSERT_TRUE(Until([&] { return tile->EnablePlayEventMode(); }, 120));
  engine::Input::Tap(tile->object());
  ASSERT_TRUE(person.Reaches("EventModeUI"));
  ASSERT_TRUE(player->Tap("EventModeUI/Ways/Enter") && person.Fights("EventModeUI"));

  const int gold = User().m_iGold;
  EventModeUI& page = *UI().LobbyAIEventModeUI;
  EXPECT_TRUE(page.RewardItemList[1]->OnImage->active()) << "the next opponent";
  engine::Input::Tap(page.RewardItemList[0]->ActiveItemIcon->object());
  ASSERT_TRUE(player->Tap("RewardUI/Close"));
  EXPECT_GT(User().m_iGold, gold);
  EXPECT_FALSE(page.EnterBattleOff->active());
  game.Order("advance 3000");
  Network().SendRequestNowServerTime();
  ASSERT_TRUE(Until([&] { return page.EnterBattleOff->active(); }));
  player->program.Tap("EventModeUI/Close");
  ASSERT_TRUE(player->GetsToLobby());
  EXPECT_EQ(*UI().LobbyEventModePanel->GetEventModeItem(Trial)->RemainTimeText->text, TBL::Text("EventMode_End"));
}

// An event's page that is open when the season ends goes on with the next season.
TEST_F(ModesJourney, AnEventEndsWithTheSeasonAndBeginsAnew) {
  constexpr int DeathMatch = 2;
  const Person person = this->person();
  ASSERT_TRUE(
      player->Tap("Tabs/Row/Events") && Until([] { return !UI().LobbyUICanvas->touchable; }) && person.SkipsGuide());
  engine::Input::Tap(UI().LobbyEventModePanel->GetEventModeItem(DeathMatch)->object());
  ASSERT_TRUE(person.Reaches("DeathMatchModeUI"));
  const DeathMatchEventModeUI& page = *UI().LobbyDeathMatchEventModeUI;
  const DateTime end = page.CurrentEventModeInfo->EndTime;
  EXPECT_EQ(end, User().SeasonEndTime);
  const TimeSpan left = end - Network().ServerClock();
  game.Order("advance " + std::to_string(static_cast<int>(left.TotalSeconds()) + 1));
  ASSERT_TRUE(Until([&] { return page.CurrentEventModeInfo->EndTime > end; }));
  EXPECT_EQ(page.CurrentEventModeInfo->EndTime, User().SeasonEndTime);
  tests::Frames(1);
  EXPECT_TRUE(page.EnterBattleOn->active());
}

TEST_F(ModesJourney, AQuestIsDoneAndRewarded) {
  const auto quest = [] { return User().UserQuestInfoData->QuestInfoList.at(0); };
  ASSERT_TRUE(player->Tap("Sides/Quest") && Until([this] { return player->program.Shows("QuestUI"); }));
  const auto slot = [] { return First(UI().questUI->QuestSlotList, &QuestSlot::slotID, 0); };
  EXPECT_EQ(quest()->QuestState, QuestState::Doing);
  EXPECT_FALSE(slot()->Icon->IsOpen);
  game.Order("finish");
  ASSERT_TRUE(Until([&] { return slot()->Icon->IsOpen; }));
  EXPECT_EQ(UI().questUI->QuestSlotList[0], slot()) << "comes first";
  const int gold = User().m_iGold, points = User().m_iQuestPoint;
  const auto row = TBL::QUESTDATA_TABLE::FindById(quest()->QuestID);
  engine::Input::Tap(slot()->Icon->object());
  ASSERT_TRUE(player->Tap("RewardUI/Close"));
  EXPECT_EQ(quest()->QuestState, QuestState::Waiting);
  EXPECT_EQ(User().m_iGold, gold + row->RewardAmount);
  EXPECT_EQ(User().m_iQuestPoint, points + row->QuestRewardPoint);
  const std::string shown = "QuestUI/Card/Pack/Gauge/Text";
  EXPECT_TRUE(Until([&] { return player->program.Text(shown) == std::to_string(row->QuestRewardPoint) + "/100"; }));
}

constexpr const char* Servers = "PARTNER_SERVERS";  // environment variable of the partner's program

TEST_F(ModesJourney, PartnersClearRoundsTogetherAndFillTheirBags) {
  setenv(Servers, patches.VersionFileAddress().c_str(), 1);
  Person person = this->person();
  person.at_each_second = [pass = person.at_each_second] {
    pass();
    const auto battle = BattleManager::Current();
    if (battle && battle->battleUI && battle->battleUI->BattleEndEffectObject)
      EXPECT_EQ(battle->battleUI->PrevMyEnergyValue + battle->battleUI->PrevEnemyEnergyValue, 0)
          << "both lives are seen to fall before that is said to be the end";
  };
  ASSERT_TRUE(person.Opens("Coop", "CooperationUI"));
  int rounds = 0;
  for (int battle = 0; battle < 4 && rounds == 0; ++battle) {  // one battle in thirty is lost because of bad cards
    other = std::make_unique<tests::SecondProgram>("Partner.*");
    ASSERT_TRUE(other->Waits() && player->Tap("CooperationUI/Ways/Quick") && person.Fights("CooperationUI"));
    EXPECT_TRUE(OtherEnds());
    rounds = std::atoi(other->last_message.c_str());
    EXPECT_EQ(User().CurrentCooperationClearedRound, rounds);
  }
  EXPECT_GT(rounds, 0);

  const int& total = User().CurrentTotalCooperationClearedRound;
  const int full = UI().CooperationModeUI->EnableRecvCoopRewardClearRound;
  while (total < full) {  // with a computer as partner
    ASSERT_TRUE(
        player->Tap("CooperationUI/Ways/Quick") && Until([this] { return player->program.Shows("Matching_NEW"); }));
    game.Order("match");
    ASSERT_TRUE(person.Fights("CooperationUI"));
  }
  const int before = total, gold = User().m_iGold;
  tests::Frames(30);  // until the gauge has counted up
  ASSERT_TRUE(player->Tap("CooperationUI/Bags/Claim"));
  ASSERT_TRUE(Until([] { return UI().cardPackOpenPopup && UI().cardPackOpenPopup->object().Shown(); }));
  EXPECT_EQ(total, before - full);
  EXPECT_TRUE(player->ClosesRewards());
  EXPECT_GT(User().m_iGold, gold);
  EXPECT_TRUE(player->program.Shows("CooperationUI"));
}
TEST(Partner, DISABLED_PlaysToTheEnd) {
  tests::Player player{std::getenv(Servers)};
  ASSERT_TRUE(player.GetsReady() && Person{player}.Opens("Coop", "CooperationUI"));
  ASSERT_TRUE(player.Tap("CooperationUI/Ways/Quick") && player.ReceivesAnswers());
  const Person person{player, tests::SecondProgram::AwaitNextSecond};
  ASSERT_TRUE(person.Fights("CooperationUI"));
  tests::SecondProgram::SendMessage(std::to_string(User().CurrentCooperationClearedRound));
}

}  // namespace
