// Tests of the first battle. The player does what the tutorial shows.
#include "battle_view/battle_result_popup.h"
#include "battle_view/card.h"
#include "battle_view/hud.h"
#include "engine/graphics.h"
#include "tests/battle_view/battle_fixture.h"
#include "tests/tutorial/tutorial_player.h"
#include "tutorial/tutorial_agent.h"
#include "tutorial/tutorial_battle_ui.h"

using tests::Frames;

namespace {

struct FirstBattle : tests::BattleScreen {
  void Begin() {
    UI().IsTutorial = true;
    User().tutorialStep = static_cast<int>(TutorialID::CreateNicName);
    tests::EnterBattle(BattleZoneType::PVP_Matching);
  }
  static Ref<TutorialBattleUI> tutorial() { return TutorialAgent::Instance().tutorialBattleUI; }
  static void ExpectThatTheSkipButtonHidesNoBar() {
    const Ref skip = tutorial() ? tutorial()->object().Find("SkipButton") : nullptr;
    SceneObject::Root().EachInChildren<HUD>([&](const HUD& bar) {
      if (!skip || !bar.object().Shown()) return;
      for (const Vector3& corner : bar.object().rectangle()->Corners())
        EXPECT_FALSE(engine::Input::IsOver(*skip, bar.object().GetInParent<Canvas>()->ToScreen(corner)));
    });
  }
};

TEST_F(FirstBattle, FollowingTheTutorialCompletesTheBattle) {
  engine::Device::SetScreen({1080, 1920});  // the shortest screen, on which objects are closest together
  Begin();
  for (int i = 0; i < 3000 && tutorial(); ++i) {
    tests::DoNextTutorialStep();
    ExpectThatTheSkipButtonHidesNoBar();
  }
  ASSERT_FALSE(tutorial()) << "round " << static_cast<int>(tutorial()->curTutorialStep) << ": "
                           << *tutorial()->dec->text;
  EXPECT_TRUE(Battle().resultPopup);
  EXPECT_TRUE(User().CheckTutorial(TutorialID::MazeEnd));
}

TEST_F(FirstBattle, ACardCanBePlacedBeforeTheTextHasEnded) {
  Begin();
  const Slot& card = *Battle().battleUI->UISlotList[2];
  const Slot& cell = *Battle().battleUI->UIWorldSlotList[12];
  for (int i = 0; i < 300 && !card.card->CardRating->touchable; ++i)
    if (!card.m_CardInfo.IsValid())
      tests::DoNextTutorialStep();
    else
      Frames(5, 0.02f);  // the card is still being dealt
  ASSERT_TRUE(tutorial()->NolloBox->active());
  EXPECT_FALSE(Battle().battleUI->object().Find("Panel/SafeArea/Top/Round/BattleTimeText/Clock")->Shown());
  tests::DragAndDrop(card.object(), cell.object());
  Frames(10, 0.02f);
  EXPECT_TRUE(cell.m_CardInfo.IsValid());
  EXPECT_FALSE(tutorial()->FingerTargetAndDrag->active());
}

TEST_F(FirstBattle, TwoCardsInTheHandCanBeCombinedInEitherDirection) {
  Begin();
  const Slot &shown_source = Hand(0), &shown_target = Hand(4);
  const auto is_combining_asked = [&] {
    return tutorial()->FingerTargetAndDrag->active() &&
           tutorial()->UITargetTingImage_sub->object().parent() == &shown_target.card->object();
  };
  for (int i = 0; i < 3000 && !is_combining_asked(); ++i) tests::DoNextTutorialStep();
  tests::DragAndDrop(shown_target.object(), shown_source.object());
  Frames(10, 0.02f);
  EXPECT_EQ(shown_source.m_CardInfo.m_iCardGrade, 2);
  for (int i = 0; i < 100 && shown_source.m_CardInfo.IsValid(); ++i) tests::DoNextTutorialStep();
  EXPECT_FALSE(Cell(7).SupportCard.empty());
}

TEST_F(FirstBattle, CanBeSkipped) {
  Begin();
  Frames(400, 0.02f);
  for (const bool is_popup_open : {true, false, true}) {
    UI().OnEscapeKeyDown();
    EXPECT_EQ(tutorial()->SkipPopup->active(), is_popup_open);
  }
  Tap(*tutorial()->SkipPopup->Find("Box/Ok"));
  EXPECT_TRUE(User().CheckTutorial(TutorialID::SkipTutorial));
  EXPECT_TRUE(SceneChangeManager::Instance().IsLoading());
}

}  // namespace
