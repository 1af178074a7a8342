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

Vector2 TutorialPage::Around(Vector2 size) {
  constexpr float Margin = 24, Least = 96;
  return {std::max(size.x + Margin, Least), std::max(size.y + Margin, Least)};
}

// What goes on with a press. One on a button, such as "Skip", has its own meaning: who then cancels reads on. The frame
// is one as well, but shows what is spoken of.
bool TutorialPage::IsTouched() const {
  if (!engine::Input::PressedThisFrame() || SkipPopup->active()) return false;
  const SceneObject* touched = engine::Input::At(engine::Input::Position());
  return !touched || touched == &UITargetTingImage->object() || !touched->GetInParent<Button>() ||
         touched->GetInParent<TutorialPage>().get() != this;
}

// A press shows the rest of what is being said; the next one goes on.
Routine TutorialPage::TouchCheckTweener(Ref<Motion> typing) {
  bool said = false;
  while (!said && !IsObeyed()) {
    const bool asked = SkipPopup->active();  // a quick tap presses "Cancel" and closes it in one frame
    co_await NextFrame{};
    ReadOn->SetActive(!typing);
    if (asked || !IsTouched()) continue;
    said = !typing;
    if (typing) typing->Complete();
  }
  if (typing) typing->Complete();
  ReadOn->SetActive(false);
  // The end of the press would press what is lit next.
  const double least = engine::Clock::now + 0.1;
  while ((engine::Clock::now < least || engine::Input::IsDown()) && !IsObeyed()) co_await NextFrame{};
}

Routine TutorialPage::Say(std::string key) { co_await TouchCheckTweener(Type(key)); }
Routine TutorialPage::Say(List<std::string> keys) {
  for (const std::string& key : keys) co_await TouchCheckTweener(Type(key));
}
Routine TutorialPage::Lines(List<int> numbers) {
  for (const int number : numbers) co_await Say(fmt::format("Tutorial_Info{:04}", number));
}
