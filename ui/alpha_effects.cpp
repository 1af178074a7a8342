#include "ui/alpha_effects.h"

#include "core/coroutine_ex.h"

COMPONENT(UIEffectShadowController, Component) { OPTIONAL(UIEffectShadow, EffectTime) }
COMPONENT(UIImageAlphaSwitch, Component) { OPTIONAL(DestImage, StartTime, DurationTime, IntervalTime, Count) }

static constexpr Color White{1, 1, 1, 1}, Transparent{1, 1, 1, 0};

static void SetAlpha(engine::Shadow& shadow, float alpha) {
  Color color = shadow.color;
  color.a = alpha;
  shadow.color = color;
}

void UIEffectShadowController::ResetEffect() {
  BackPlay = false;
  if (UIEffectShadow) SetAlpha(*UIEffectShadow, 0);
}

void UIEffectShadowController::OnFrame() {
  if (!UIEffectShadow) return;
  const float step = engine::Clock::delta / (EffectTime * 0.5f);
  const float alpha = UIEffectShadow->color->a + (BackPlay ? -step : step);
  const bool fade_has_ended = BackPlay ? alpha <= 0 : alpha >= 1;
  if (fade_has_ended) BackPlay = !BackPlay;
  SetAlpha(*UIEffectShadow, std::clamp(alpha, 0.f, 1.f));
}

void UIImageAlphaSwitch::OnShown() {
  if (StartTime > 0)
    CoroutineEx::StartWaitThenCallback(*this, StartTime, {this, [this] { PlaySwitchAction(); }});
  else
    PlaySwitchAction();
}

void UIImageAlphaSwitch::PlaySwitchAction() {
  if (!DestImage || Count <= 0 || DurationTime <= 0) return;
  SwitchSequence = &Motion::Sequence(this);
  for (int i = 0; i < 2 * Count; ++i) {
    if (i > 0) SwitchSequence->Append(IntervalTime);
    SwitchSequence->Append(Motion::To(*DestImage, &Picture::color, i % 2 == 0 ? Transparent : White, DurationTime));
  }
  SwitchSequence->OnComplete = {this, [this] { DestImage->color = White; }};
}

void UIImageAlphaSwitch::OnHidden() {
  if (SwitchSequence && SwitchSequence->IsPlaying()) SwitchSequence->Complete();
  SwitchSequence = nullptr;
}
