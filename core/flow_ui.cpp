#include "core/flow_ui.h"

COMPONENT(FlowUI, Component) { FIELDS(parentRect, myRect, Speed) }

void FlowUI::OnShown() {
  Check = true;
  StartRoutine(MeasureWhenDrawn());
}

Routine FlowUI::MeasureWhenDrawn() {
  co_await engine::EndOfFrame{};
  if (std::exchange(Check, false)) SetFlow();
}

void FlowUI::SetFlow() {
  SceneObject& content = myRect->object();
  const float free_width = parentRect->sizeDelta->x - myRect->sizeDelta->x;
  content.position = {free_width < 0 ? 0 : free_width / 2, content.position->y, content.position->z};

  const float width = myRect->rect().width;
  if (width <= parentRect->rect().width || Speed <= 0) return;
  tween = &Motion::X(content, -width, width / static_cast<float>(Speed)).Delay(1).Eased(Ease::Linear);
  sequence = &Motion::Sequence(this).Append(*tween).AutoKill(false).Loops(-1);
}

void FlowUI::OnHidden() {
  if (sequence) sequence->Kill();
}
