// Tests of the first battle, in which the tutorial guides the player.
#include "battle_view/battle_result_popup.h"
#include "battle_view/card.h"
#include "battle_view/hud.h"
#include "battle_view/soul_stone_object.h"
#include "engine/graphics.h"
#include "tests/battle_view/battle_fixture.h"
#include "tests/tutorial/tutorial_player.h"
#include "tutorial/tutorial_agent.h"
#include "tutorial/tutorial_battle_ui.h"

using tests::RunFrames;

namespace {

struct FirstBattle : tests::BattleScreenTest {
  void Begin() {
    UI().IsTutorial = true;
    User().tutorialStep = static_cast<int>(TutorialID::CreateNicName);
    tests::EnterBattle(BattleZoneType::PVP_Matching);
  }
  static Ref<TutorialBattleUI> tutorial() { return TutorialAgent::Instance().tutorialBattleUI; }
  static void ExpectThatTheSkipButtonHidesNoHealthBar() {
    const Ref skip = tutorial() ? tutorial()->object().Find("SkipButton") : nullptr;
    SceneObject::Root().EachInChildren<HUD>([&](const HUD& health_bar) {
      if (!skip || !health_bar.object().Shown()) return;
      for (const Vector3& corner : health_bar.object().rectangle()->Corners())
        EXPECT_FALSE(engine::Input::IsOver(*skip, health_bar.object().GetInParent<Canvas>()->ToScreen(corner)));
    });
  }
};

TEST_F(FirstBattle, FollowingTheTutorialCompletesTheBattle) {
  engine::Device::SetScreen({1080, 1920});  // on this short screen, the skip button is closest to the health bars
  Begin();
  for (int i = 0; i < 3000 && tutorial(); ++i) {
    tests::DoNextTutorialStep();
    ExpectThatTheSkipButtonHidesNoHealthBar();
  }
  // In this tutorial, curTutorialStep is the number of the battle's round.
  ASSERT_FALSE(tutorial()) << "round " << static_cast<int>(tutorial()->curTutorialStep) << ": "
                           << *tutorial()->dec->text;
  EXPECT_TRUE(Battle().resultPopup);
  EXPECT_EQ(Battle().MySoulStoneObject->CurrentChargeCount, 0)
      << "the last attack has used up the charge of the soul stone";
  EXPECT_TRUE(User().CheckTutorial(TutorialID::MazeEnd));
}

TEST_F(FirstBattle, ACardCanBePlacedWhileTheTutorialTextIsStillShown) {
  Begin();
  const Slot& hand_slot = *Battle().battleUI->UISlotList[2];
  const Slot& cell = *Battle().battleUI->UIWorldSlotList[12];
  for (int i = 0; i < 300 && !hand_slot.m_CardInfo.IsValid(); ++i) tests::DoNextTutorialStep();
  // The card is being dealt. A press would close the text, which must stay open.
  for (int i = 0; i < 300 && !hand_slot.card->CardRating->touchable; ++i) RunFrames(5, 0.02f);
  ASSERT_TRUE(tutorial()->NolloBox->active());
  // There is no time limit, so no clock is shown.
  EXPECT_FALSE(Battle().battleUI->object().Find("Panel/SafeArea/Top/Round/BattleTimeText/Clock")->Shown());
  tests::DragAndDrop(hand_slot.object(), cell.object());
  RunFrames(10, 0.02f);
  EXPECT_TRUE(cell.m_CardInfo.IsValid());
  EXPECT_FALSE(tutorial()->FingerTargetAndDrag->active());
}

TEST_F(FirstBattle, SupportCardsDisappearAfterTheirRound) {
  Begin();
  const Slot& cell = *Battle().battleUI->UIWorldSlotList[12];
  const auto shows_support = [&] { return cell.card->BuffIconList[0]->object().active(); };
  for (int i = 0; i < 300 && cell.SupportCard.empty(); ++i) tests::DoNextTutorialStep();
  ASSERT_TRUE(shows_support());
  for (int i = 0; i < 300 && !cell.SupportCard.empty(); ++i) tests::DoNextTutorialStep();
  EXPECT_FALSE(shows_support());
}

TEST_F(FirstBattle, TwoCardsInTheHandCanBeCombinedInEitherDirection) {
  Begin();
  // The tutorial asks the player to drag the first card to the second. The test drags the second card to the first.
  const Slot &first = Hand(0), &second = Hand(4);
  const auto is_combining_asked = [&] {
    return tutorial()->FingerTargetAndDrag->active() &&
           tutorial()->UITargetTingImage_sub->object().parent() == &second.card->object();
  };
  for (int i = 0; i < 3000 && !is_combining_asked(); ++i) tests::DoNextTutorialStep();
  tests::DragAndDrop(second.object(), first.object());
  RunFrames(10, 0.02f);
  EXPECT_EQ(first.m_CardInfo.m_iCardGrade, 2);
  // Next, the tutorial lets the player place the combined card, a support card, on cell 7.
  for (int i = 0; i < 100 && first.m_CardInfo.IsValid(); ++i) tests::DoNextTutorialStep();
  EXPECT_FALSE(Cell(7).SupportCard.empty());
}

TEST_F(FirstBattle, CanBeSkipped) {
  Begin();
  RunFrames(400, 0.02f);
  for (const bool is_popup_open : {true, false, true}) {
    UI().OnEscapeKeyDown();
    EXPECT_EQ(tutorial()->SkipPopup->active(), is_popup_open);
  }
  Tap(*tutorial()->SkipPopup->Find("Box/Ok"));
  EXPECT_TRUE(User().CheckTutorial(TutorialID::SkipTutorial));
  EXPECT_TRUE(SceneChangeManager::Instance().IsLoading());
}

}  // namespace
