// Tests of the tutorial's lessons in the lobby. There is no server, so the client's requests get no answer.
#include "account/card_data_info.h"
#include "shop/card_pack_open_popup.h"
#include "tests/lobby/screens.h"
#include "tests/tutorial/tutorial_player.h"
#include "tutorial/tutorial_agent.h"
#include "tutorial/tutorial_lobby_ui.h"
#include "ui/common_popup.h"

using engine::Input;

namespace {

struct LessonsTest : tests::Screens {
  void SetUp() override {
    constexpr int FirstVictoryPack = 9013000, EmptySlot = 0;
    Screens::SetUp();
    User().InitializeCardData();
    User().InitializeEmoticonData();
    User().InitializeAvatarData();
    for (const auto& [id, card] : User().CardDataDic) {
      card->CardCount = 3;
      card->CardDataRefresh();
    }
    const int card = User().CardDataDic.begin()->first;
    User().SetUserDeckInfo(List<List<int>>(6, List<int>(8, card)));
    for (const int pack : {FirstVictoryPack, EmptySlot, EmptySlot, EmptySlot}) AddPack(pack);
    UI().IsTutorial = true;
    Open();
  }
  static TutorialLobbyUI& tutorial() { return *TutorialAgent::Instance().tutorialLobbyUI; }
  // Stops the current lesson, and waits until the player presses the screen to continue the text. The returned routine
  // becomes null after this press.
  static Ref<engine::RunningRoutine> StartWaitingForPress() {
    tutorial().StopRoutines();
    return tutorial().StartRoutine(tutorial().TouchCheckTweener(nullptr));
  }
};

TEST_F(LessonsTest, TheLessonsCanBeFinishedWithoutAnswersFromTheServer) {
  for (int step = 0; step < 2000 && UI().IsTutorial; ++step) tests::DoNextTutorialStep();
  EXPECT_FALSE(UI().IsTutorial) << static_cast<int>(tutorial().curTutorialStep) << ": " << *tutorial().dec->text;
  EXPECT_TRUE(User().CheckTutorial(TutorialID::PVPEnd)) << "the tutorial ended before its last lesson";
}

TEST_F(LessonsTest, APressOnTheTextContinuesItOnlyWhenTheFingerIsLifted) {
  const Ref<engine::RunningRoutine> waiting = StartWaitingForPress();
  Input::Press({540, 1200});
  Run(1);
  EXPECT_TRUE(waiting) << "the finger is still down";
  Input::Release({540, 1200});
  Run(0.2f);
  EXPECT_FALSE(waiting);
}

TEST_F(LessonsTest, CancellingTheSkipPopupDoesNotContinueTheText) {
  const auto press = [](const std::string& button) {
    Tap(*tutorial().object().Find(button));
    Run(0.5f);
  };
  const Ref<engine::RunningRoutine> waiting = StartWaitingForPress();
  press("SkipButton");
  press("Skip/Box/Cancel");
  EXPECT_TRUE(waiting);
  press("Nollo");
  EXPECT_FALSE(waiting);
}

TEST_F(LessonsTest, TouchesOnTheTutorialDoNotOpenTheCardPackBehindIt) {
  constexpr int Pouch = 9001000;
  const auto press = [](const SceneObject& widget) {
    tests::TapAt(tests::ScreenPosition(widget));
    Run(0.5f);
  };
  UI().SetCardPackOpenUI(Pouch, {{1, 100}, {1, 200}}, nullptr);
  Run(1);
  const CardPack& pack = *UI().cardPackOpenPopup->cardPack;
  press(tutorial().SkipBtn->object());
  press(*tutorial().object().Find("Skip/Box/Cancel"));
  press(tutorial().SkipBtn->object());
  press(tutorial().PopUpSkipBtn->object());
  for (int i = 0; i < 10 && UI().IsTutorial; ++i) press(*tutorial().NolloBox);
  EXPECT_FALSE(UI().IsTutorial);
  EXPECT_EQ(pack.Index, -1);
  press(*UI().cardPackOpenPopup->BagPos);
  EXPECT_EQ(pack.Index, 0);
}

TEST_F(LessonsTest, EscapeDoesNotOpenTheSkipPopupAfterTheTutorialWasSkipped) {
  const auto press_escape = [] {
    Input::KeyDown(engine::Key::Escape);
    Input::KeyUp(engine::Key::Escape);
    Run(0.5f);
  };
  press_escape();
  EXPECT_TRUE(tutorial().SkipPopup->active());
  EXPECT_NE(*tutorial().Msg->text, TBL::Text("Popup_SkipTutorial_Info"))
      << "the player already has the reward bag, so the popup must not warn about losing it";
  Tap(tutorial().PopUpSkipBtn->object());
  press_escape();
  EXPECT_FALSE(tutorial().SkipPopup->active());
}

TEST_F(LessonsTest, AnsweringAQuestionDoesNotContinueTheText) {
  static int answer_count;
  answer_count = 0;
  const Ref<engine::RunningRoutine> waiting = StartWaitingForPress();
  const Action<> count{&tutorial(), [] { ++answer_count; }};
  for (const bool uses_escape_key : {false, true}) {
    CommonPopup::ShowCommonPopup("", "?", "yes", count, count);
    Run(0.5f);
    if (uses_escape_key) {
      UI().OnEscapeKeyDown();
    } else {
      Tap(UIPopupBase::GetPopup<CommonPopup>("UI/CommonPopup")->btn_1_ok->object());
    }
    Run(0.5f);
  }
  EXPECT_EQ(answer_count, 2);
  SystemPopup::ShowPopup("!", count);
  Run(0.5f);
  Tap(*Popups().SystemStack.back()->object().Find("OkBtn"));
  Run(0.5f);
  EXPECT_EQ(answer_count, 3);
  EXPECT_TRUE(waiting);
  EXPECT_FALSE(tutorial().SkipPopup->active());
}

TEST_F(LessonsTest, APressOnTheHighlightedObjectContinuesTheText) {
  const Ref<engine::RunningRoutine> waiting = StartWaitingForPress();
  tutorial().UITargetTingImage->SetObjectActive(true);
  Tap(tutorial().UITargetTingImage->object());
  Run(0.5f);
  EXPECT_FALSE(waiting);
}

}  // namespace
