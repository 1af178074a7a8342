// The lobby's top bar, and how its numbers count up when a reward arrives.
#include "account/mastery_info_data.h"
#include "account/sub_mission_info.h"
#include "app/scene_change_manager.h"
#include "lobby/nollo_level_up_popup.h"
#include "progression/class_level_up_popup.h"
#include "tables/progress_tables.h"
#include "tests/lobby/lobby_fixture.h"

using tests::RunFrames;

struct TopBarTest : tests::Lobby {
  // Returns the texts that the label shows one after the other in the next 5 seconds.
  static std::vector<std::string> NextTexts(const Ref<Label>& label) {
    std::vector<std::string> texts;
    for (int i = 0; i < 200; ++i) {
      if (texts.empty() || texts.back() != *label->text) texts.push_back(label->text);
      RunFrames(1, 0.025f);
    }
    return texts;
  }
};

TEST_F(TopBarTest, TheTopBarShowsTheAccount) {
  User().m_iRoyalPass = 30;
  User().m_iEXP = 5;
  Open();
  const auto tier = TBL::SEASONPASSDATA_TABLE::FindById(0);
  const auto level = TBL::NOLLOLEVELDATA_TABLE::FindById(1);
  EXPECT_EQ(*lobby().NickNameText->text, "필경사");
  EXPECT_EQ(*lobby().goldText->text, "12,345");
  EXPECT_EQ(*lobby().cashText->text, "1,280");
  EXPECT_EQ(*lobby().trophyText->text, "742");
  EXPECT_EQ(*lobby().royalPassText->text, "30/" + std::to_string(tier->SeasonPassPoint));
  EXPECT_FLOAT_EQ(lobby().royalPassGauge->fill, 30.f / static_cast<float>(tier->SeasonPassPoint));
  EXPECT_EQ(*lobby().expText->text, "5/" + std::to_string(level->Exp));
  EXPECT_FLOAT_EQ(lobby().classGuage->fill, User().GetClassGaugeAmount());
  EXPECT_TRUE(lobby().NolloPassNotice->active() && !lobby().NolloPassCheck->active());
  EXPECT_TRUE(lobby().LobbyCharacter);
  EXPECT_TRUE(lobby().LobbyAvatarEffect);
}

TEST_F(TopBarTest, ANewClassIsShownWhenTheGaugeIsFull) {
  Open();
  const int old_class = User().m_iClass;
  User().m_iTrophy = 1000;
  User().m_iClass = UserInfoManager::GetClass(1000);
  ASSERT_GT(User().m_iClass, old_class);
  lobby().EnableLobbyProcess = false;  // keeps the lobby from opening popups
  lobby().UpdateUserInfo();
  RunFrames(20, 0.02f);
  EXPECT_EQ(*lobby().classText->text, std::to_string(old_class));
  RunFrames(10, 0.02f);
  EXPECT_EQ(*lobby().classText->text, std::to_string(User().m_iClass));
  EXPECT_TRUE(lobby().classLevelUpMark->object().active() && User().NeedShowClassLevelup);
  RunFrames(30, 0.02f);
  EXPECT_FLOAT_EQ(lobby().classGuage->fill, User().GetClassGaugeAmount());

  // The new class is also announced if the top bar is updated again during the animation.
  User().NeedShowClassLevelup = false;
  User().m_iTrophy = 1700;
  User().m_iClass = UserInfoManager::GetClass(1700);
  lobby().UpdateUserInfo();
  lobby().UpdateUserInfo();
  EXPECT_TRUE(User().NeedShowClassLevelup);

  User().m_iTrophy = 0;
  User().m_iClass = UserInfoManager::GetClass(0);
  lobby().UpdateUserInfo();
  RunFrames(60, 0.02f);
  EXPECT_FALSE(User().NeedShowClassLevelup) << "a class that the player has lost again must not be announced";
}

TEST_F(TopBarTest, ANewClassAndANewLevelAreAnnouncedLaterIfTheNextBattleBeginsFirst) {
  Open();
  lobby().IsShowMatchingEffect = true;  // the player is looking for an opponent
  ++User().m_iClass;
  lobby().UpdateUserInfo();
  const auto gain_level = [](int old_level) {
    lobby().NolloEXPUpdateAction(TBL::NOLLOLEVELDATA_TABLE::FindById(old_level)->Exp, 1, 2, nullptr);
  };
  gain_level(1);
  RunFrames(60, 0.05f);
  EXPECT_FALSE(ClassLevelUpPopup::GetPopup());
  EXPECT_FALSE(NolloLevelUpPopup::GetPopup());
  gain_level(2);  // the battle begins before the gauge is full
  Open();
  EXPECT_TRUE(ClassLevelUpPopup::GetPopup());
  EXPECT_TRUE(lobby().classLevelUpMark->object().active());
  for (const int level : {2, 3}) {
    Popups().CloseLastPopup();
    RunFrames(40, 0.05f);
    EXPECT_EQ(NolloLevelUpPopup::GetPopup()->ShowLevel, level);
  }
}

TEST_F(TopBarTest, AmountsCountUpInSteps) {
  Open();
  const Ref<Label> gold = lobby().goldText;
  lobby().GoldTextUpdate(1000);
  lobby().GoldUpdateAction(250, 1000, nullptr);
  EXPECT_EQ(NextTexts(gold), (std::vector<std::string>{"1,025", "1,050", "1,075", "1,100", "1,125", "1,150", "1,175",
                                 "1,200", "1,225", "1,250"}));
  User().m_iTrophy = 0;
  lobby().TrophyUpdateAction(-300, 200, nullptr);
  EXPECT_EQ(NextTexts(lobby().trophyText).back(), "0");
  // The label counts up towards 5. At the end, it shows the account's current trophies, which are 7.
  User().m_iTrophy = 7;
  lobby().TrophyUpdateAction(5, 0, nullptr);
  EXPECT_EQ(NextTexts(lobby().trophyText), (std::vector<std::string>{"1", "2", "3", "4", "7"}));

  User().m_iRoyalPass = 40;
  lobby().StampUpdateAction(40, 0, nullptr);
  EXPECT_TRUE(NextTexts(lobby().royalPassText).back().starts_with("40/"));
  EXPECT_GT(lobby().royalPassGauge->fill, 0);
}

TEST_F(TopBarTest, AHiddenLobbyShowsTheFinalGoldWithoutCounting) {
  Open();
  // The label counts only up to 1,250. So if it shows 1,300, `show_total` has been called.
  User().m_iGold = 1300;
  const Action<> show_total{&lobby(), [] { lobby().GoldTextUpdate(User().m_iGold); }};
  for (const char* when : {"the lobby gets hidden while the label counts", "the lobby is already hidden"}) {
    lobby().GoldUpdateAction(250, 1000, show_total);
    UI().LobbyUICanvas->SetObjectActive(false);
    EXPECT_EQ(*lobby().goldText->text, "1,300") << when;
    lobby().GoldTextUpdate(0);
  }
}

TEST_F(TopBarTest, ALevelUpFillsTheGaugeAndContinuesInTheNewLevel) {
  User().UserMasteryDeckInfoList = MasteryDeckInfoData::NewPresets();
  const auto old_level = TBL::NOLLOLEVELDATA_TABLE::FindById(20), new_level = TBL::NOLLOLEVELDATA_TABLE::FindById(21);
  User().m_level = 20;
  User().m_iEXP = old_level->AccumulateExp;
  Open();
  lobby().NolloEXPUpdateAction(old_level->Exp + 3, 1, 2, nullptr);
  const auto texts = NextTexts(lobby().expText);
  EXPECT_GE(texts.size(), 20) << "the gauge moves for a second, and changes every 0.05 seconds";
  EXPECT_TRUE(std::ranges::count(texts, engine::Format("{0}/{0}", old_level->Exp)));
  EXPECT_EQ(texts.back(), engine::Format("3/{0}", new_level->Exp));
  EXPECT_EQ(*lobby().levelText->text, "21");
  EXPECT_EQ(User().m_level, 21);
  EXPECT_EQ(User().m_iEXP, new_level->AccumulateExp + 3) << "the account stores the total experience of all levels";
  EXPECT_EQ(User().UserMasteryDeckInfoList[0]->MasteryPoint, 2);
}

TEST_F(TopBarTest, LevelsGainedWhileAPopupIsOpenAreAnnouncedOneAfterTheOther) {
  Open();
  lobby().OnClickGold();
  for (const int level : {1, 2}) {
    lobby().NolloEXPUpdateAction(TBL::NOLLOLEVELDATA_TABLE::FindById(level)->Exp, 1, 2, nullptr);
    RunFrames(100, 0.05f);
  }
  for (const int level : {2, 3}) {
    Popups().CloseLastPopup();
    RunFrames(40, 0.05f);
    EXPECT_EQ(NolloLevelUpPopup::GetPopup()->ShowLevel, level);
  }
}

TEST_F(TopBarTest, AmountsAreLimitedToTheRangeOfInt) {
  constexpr int Max = std::numeric_limits<int>::max(), Min = std::numeric_limits<int>::min();
  User().UserMasteryDeckInfoList = MasteryDeckInfoData::NewPresets();
  Open();
  const auto needed_exp = [] { return TBL::NOLLOLEVELDATA_TABLE::FindById(User().m_level)->Exp; };
  for (int times = 0; times < 2; ++times) {
    lobby().NolloEXPUpdateAction(Max, 0, Max, nullptr);
    EXPECT_EQ(NextTexts(lobby().expText).back(), engine::Format("{0}/{0}", needed_exp()));
    EXPECT_EQ(User().m_iEXP, Max);
  }
  EXPECT_EQ(User().UserMasteryDeckInfoList[0]->MasteryPoint, Max);
  User().m_level = 2;
  User().m_iEXP = Min;
  lobby().UpdateUserInfo();
  EXPECT_EQ(*lobby().expText->text, engine::Format("{0}/{1}", Min, needed_exp()));
}

TEST_F(TopBarTest, ExperienceIsAddedEvenIfTheLobbyIsDestroyed) {
  Open();
  lobby().NolloEXPUpdateAction(7, 0, 1, nullptr);
  RunFrames(1, 0.02f);
  EXPECT_EQ(User().m_iEXP, 0);
  engine::Scenes::Load("scene_empty");
  RunFrames(50, 0.05f);
  EXPECT_EQ(User().m_iEXP, 7);
  EXPECT_EQ(User().m_iMasteryPoint, 1);
}

TEST_F(TopBarTest, ACompletedMissionStepIsAnnouncedOnce) {
  const auto completed_step = std::make_shared<SubMissionInfo>(SubMissionInfo{.subMissionID = 1, .isComplete = true});
  User().subMissionList = {completed_step, std::make_shared<SubMissionInfo>()};
  User().ActiveSubMission = User().subMissionList[1];
  Open();
  User().MissionAction = true;
  ShowPage(PanelHolder::Shop);
  EXPECT_TRUE(User().MissionAction);
  ShowPage(PanelHolder::Home);
  EXPECT_FALSE(User().MissionAction);
  RunFrames(60, 0.02f);
  EXPECT_FLOAT_EQ(lobby().GuideMissionActionTween->object().position->x, 0);
  const Ref guide = lobby().object().Find("Pager/Pages/Home/Sides/Guide");
  const float banner_top =
      engine::LocalPoint(*guide, engine::WorldPosition(lobby().GuideMissionActionTween->object())).y +
      lobby().GuideMissionActionTween->rect().height / 2;
  EXPECT_LT(banner_top, guide->rectangle()->rect().y) << "the banner is below the guide's button";
  RunFrames(120, 0.02f);
  EXPECT_FALSE(lobby().GuideMissionTweenObj->active());

  // The announcement waits while the loading screen or a window covers the lobby.
  User().MissionAction = true;
  SceneChangeManager::Instance().loading = true;
  lobby().MissionAction();
  EXPECT_FALSE(lobby().GuideMissionTweenObj->active());
  SceneChangeManager::Instance().loading = false;
  User().NeedShowClassLevelup = true;  // opens a popup
  RunFrames(60, 0.02f);
  EXPECT_FALSE(lobby().GuideMissionTweenObj->active());
  Popups().CloseLastPopup();
  RunFrames(60, 0.02f);
  EXPECT_TRUE(lobby().GuideMissionTweenObj->active());

  // Nothing is announced before the first step is complete.
  User().ActiveSubMission = User().subMissionList[0];
  completed_step->isComplete = false;
  User().MissionAction = true;
  lobby().MissionAction();
  EXPECT_FALSE(lobby().GuideMissionTweenObj->active());
}
