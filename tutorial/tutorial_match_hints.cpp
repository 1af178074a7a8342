// Hints during the practice match.
#include "battle_view/battle_manager.h"
#include "battle_view/battle_ui.h"
#include "tutorial/tutorial_battle_ui.h"

static constexpr float HintSpeed = 15;  // letters per second

Routine TutorialBattleUI::ShowHint(std::string key) {
  NolloBox->SetActive(true);
  co_await TouchCheckTweener(Type(key, HintSpeed));
  dec->text = "";  // clears the speech box
  UITargetTingImage->SetObjectActive(false);
  NolloBox->SetActive(false);
}

Routine TutorialBattleUI::PVP() {
  while (!battleui->IsPlayVersusEffect_PVP()) co_await NextFrame{};
  while (battleui->IsPlayVersusEffect_PVP()) co_await Seconds{0.2f};
  while (battleui->TouchBlock->object().active()) co_await Seconds{0.2f};
  co_await ShowHint("Tutorial_Info0020");
}

Routine TutorialBattleUI::PVP3Round() { co_await ShowHint("Tutorial_Info0016"); }

Routine TutorialBattleUI::PVPSoulPoint() {
  NolloBox->SetActive(true);
  Type("Tutorial_Info0021", HintSpeed);
  ShowFrameOnPage(UITargetBtnImage, battleui->SoulPointEvent->object());
  FingerTouch->position = PositionOnPage(battleui->SoulPointEvent->object());
  FingerTouch->rotation = Vector3();
  FingerTouch->SetActive(true);
  bClickAction = false;
  while (!bClickAction) co_await NextFrame{};
  Battle().SetEnabled(true);  // TutorialAgent::RoundEndEffect has paused the battle
  UITargetBtnImage->SetObjectActive(false);
  FingerTouch->SetActive(false);
  battleui->OnClickMySoulPointBubble();
  NolloBox->SetActive(false);
}

Routine TutorialBattleUI::CheckSoulPoint() {
  while (*battleui->MySoulPointGauge->fill < 1) co_await Seconds{0.1f};
  co_await ViewSoulPointTutorial();
  co_await NextFrame{};
}

Routine TutorialBattleUI::ViewSoulPointTutorial() {
  ShowFrameOnPage(UITargetTingImage, battleui->MySoulPointGauge->object());
  co_await ShowHint("Tutorial_Info0021");
}
