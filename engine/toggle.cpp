#include "engine/toggle.h"

COMPONENT(engine::Toggle, engine::Control) {
  description.Field("on", self.on_);
  FIELDS(calls)
  OPTIONAL(mark, group)
}
COMPONENT(engine::ToggleGroup, Component) { FIELDS(allowOff) }

namespace engine {

void Toggle::Switch(bool on, bool notify) {
  if (std::exchange(on_, on) == on) return;
  ShowMark();
  if (!on && group && group->selected_.get() == this) group->selected_ = nullptr;
  if (on && group) {
    const Ref<Toggle> previous = std::exchange(group->selected_, this);
    if (previous && previous.get() != this) previous->Switch(false, notify);
  }
  if (!notify) return;
  Guarded([&] { calls.Call(object(), {.number = on}); });
  Changed(on);
}

void Toggle::ShowMark() {
  if (mark) mark->SetActive(on_);
}

void Toggle::OnClick(const PointerEvent&) {
  const bool must_stay_on = on_ && group && !group->allowOff;
  if (interactable && !must_stay_on) Set(!on_);
}

void Toggle::OnShown() {
  ShowMark();
  if (!on_ || !group || group->selected_.get() == this) return;
  if (group->selected_)
    SetQuietly(false);  // only one toggle of a group can be on, but the template has switched on several
  else
    group->selected_ = this;
}

void Toggle::ApplyDefaultLook(const std::string& field_name) {
  AddPicture(object(), {0.2f, 0.24f, 0.3f, 1});
  SceneObject& box = AddPart(object(), "Box", {0, 0.5f}, {0, 0.5f});
  box.rectangle()->sizeDelta = Vector2{50, 50};
  box.position = Vector3{45, 0, 0};
  AddPicture(box, {0.1f, 0.12f, 0.16f, 1});
  mark = &AddPart(box, "Mark", {0.2f, 0.2f}, {0.8f, 0.8f});
  AddPicture(*mark, {0.45f, 0.8f, 0.5f, 1});
  SceneObject& text = AddPart(object(), "Text");
  text.rectangle()->sizeDelta = Vector2{-100, 0};
  text.position = Vector3{40, 0, 0};
  AddLabel(text, field_name, Align::Left);
  ShowMark();
}

void ToggleGroup::SetAllOff() {
  if (selected_) selected_->Set(false);
}

}  // namespace engine
