#include "tutorial/tutorial_page.h"

#include <fmt/format.h>

#include "engine/input.h"
#include "tables/text_tables.h"
#include "ui/common_popup.h"

COMPONENT(TutorialPage, PageUI) {
  FIELDS(dec, NolloBox, ReadOn, FingerTouch, UITargetTingImage, SkipPopup)
  OPTIONAL(TextSpeed)
  CALLS(OnClickActon)
}

Ref<Motion> TutorialPage::Type(const std::string& key, float letters_per_second) {
  NolloBox->SetActive(true);
  ReadOn->SetActive(false);
  dec->text = "";
  return &Motion::TypeText(*dec, TBL::Text(key), letters_per_second);
}

Vector2 TutorialPage::FrameSize(Vector2 object_size) {
  constexpr float Margin = 24, MinSize = 96;
  return {std::max(object_size.x + Margin, MinSize), std::max(object_size.y + Margin, MinSize)};
}

bool TutorialPage::IsCoveredByPopup() const {
  return SkipPopup->active() || CommonPopup::IsOpenOrQueued() || !Popups().SystemStack.empty();
}

// Returns whether the player has just pressed the screen to continue the text. Presses while a popup is open do not
// count, nor do presses on this page's buttons, such as "Skip". But a press on UITargetTingImage, the frame around an
// explained object, counts although this frame is a button.
bool TutorialPage::HasPressedToContinue() const {
  if (!engine::Input::PressedThisFrame() || IsCoveredByPopup()) return false;
  const SceneObject* touched = engine::Input::TouchableAt(engine::Input::Position());
  if (!touched || touched == &UITargetTingImage->object()) return true;
  const bool is_button_of_this_page =
      touched->GetInParent<Button>() && touched->GetInParent<TutorialPage>().get() == this;
  return !is_button_of_this_page;
}

// Waits until the player has read the text. While letters are still missing, a press shows the complete text. A press
// on the complete text ends this routine. The routine also ends when the player begins the task that the text explains.
// `typing` is the motion that adds the letters. It becomes null when the text is complete.
Routine TutorialPage::TouchCheckTweener(Ref<Motion> typing) {
  bool is_read = false;
  while (!is_read && !HasStartedTask()) {
    // Checked before the next press, since a press that closes a popup must not also continue the text.
    const bool was_covered = IsCoveredByPopup();
    co_await NextFrame{};
    ReadOn->SetActive(!typing);
    if (was_covered || !HasPressedToContinue()) continue;
    is_read = !typing;
    if (typing) typing->Complete();
  }
  if (typing) typing->Complete();
  ReadOn->SetActive(false);
  // Waits until the player has lifted the finger, and for at least 0.1 seconds. If the tutorial continued sooner,
  // lifting the finger could press the button that appears next.
  const double earliest_end = engine::Clock::now + 0.1;
  while ((engine::Clock::now < earliest_end || engine::Input::IsDown()) && !HasStartedTask()) co_await NextFrame{};
}

Routine TutorialPage::Say(std::string key) { co_await TouchCheckTweener(Type(key)); }
Routine TutorialPage::Say(List<std::string> keys) {
  for (const std::string& key : keys) co_await TouchCheckTweener(Type(key));
}
Routine TutorialPage::SayLines(List<int> numbers) {
  for (const int number : numbers) co_await Say(fmt::format("Tutorial_Info{:04}", number));
}
