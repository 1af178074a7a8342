#include "tutorial/tutorial_page.h"

#include <fmt/format.h>

#include "engine/input.h"
#include "tables/text_tables.h"

COMPONENT(TutorialPage, PageUI) {
  FIELDS(dec, NolloBox, ReadOn, FingerTouch, UITargetTingImage, SkipPopup)
  OPTIONAL(TextSpeed)
  CALLS(OnClickActon)
}

Ref<Motion> TutorialPage::Type(const std::string& key, float speed) {
  NolloBox->SetActive(true);
  ReadOn->SetActive(false);
  dec->text = "";
  return &Motion::Type(*dec, TBL::Text(key), speed);
}

Vector2 TutorialPage::FrameSize(Vector2 size) {
  constexpr float Margin = 24, MinSize = 96;
  return {std::max(size.x + Margin, MinSize), std::max(size.y + Margin, MinSize)};
}

// True if a press reads on. A press on a button of this page, such as "Skip", does not. The frame is a button, too, but
// a press on it reads on.
bool TutorialPage::IsReadOnPressed() const {
  if (!engine::Input::PressedThisFrame() || SkipPopup->active()) return false;
  const SceneObject* touched = engine::Input::TouchableAt(engine::Input::Position());
  return !touched || touched == &UITargetTingImage->object() || !touched->GetInParent<Button>() ||
         touched->GetInParent<TutorialPage>().get() != this;
}

// The first press completes the text, the next one reads on.
Routine TutorialPage::TouchCheckTweener(Ref<Motion> typing) {
  bool is_read = false;
  while (!is_read && !HasStartedTask()) {
    const bool was_skip_popup_open = SkipPopup->active();  // a quick tap on "Cancel" closes the popup within a frame
    co_await NextFrame{};
    ReadOn->SetActive(!typing);
    if (was_skip_popup_open || !IsReadOnPressed()) continue;
    is_read = !typing;
    if (typing) typing->Complete();
  }
  if (typing) typing->Complete();
  ReadOn->SetActive(false);
  // Waits for the release, which would otherwise press the button that is framed next.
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
