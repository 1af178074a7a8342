#include "battle_view/step_gauge.h"

#include "battle_view/battle_manager.h"
#include "engine/clamped_int.h"
#include "engine/format.h"
#include "ui/filled_fraction.h"

COMPONENT(StepGauge, Component) {
  FIELDS(GaugeBack, Gauge, GaugeText, GaugeValueText, GaugeEffect, BreakImage, OneStepValue, GaugeStepColors)
}

static constexpr float StepTime = 0.5f, FlashTime = 0.05f;  // seconds
static constexpr float CountSpeed = 0.3f;  // GaugeValueText counts to a new value in 1 / CountSpeed seconds
static constexpr Color White{1, 1, 1, 1}, Clear{1, 1, 1, 0};

static void ShowOrHideText(const Ref<Label>& label, bool is_shown, const std::string& text = "") {
  if (!label) return;
  label->SetObjectActive(is_shown);
  label->text = is_shown ? text : "";
}

// Returns the colour of a bar. The gauge consists of several bars that lie on top of each other. The lowest bar has
// index 0 and the first colour. The colours repeat after every five bars.
Color StepGauge::GetGaugeStepColor(int index) const {
  constexpr size_t Colors = 5;
  return index < 0 || GaugeStepColors.size() < Colors ? White : GaugeStepColors[static_cast<size_t>(index) % Colors];
}

// Returns the index of the bar in which a value ends. A value that exactly fills a bar ends in that bar, not in the
// next.
int StepGauge::BarIndexOf(int value) const { return value > 0 && OneStepValue > 0 ? (value - 1) / OneStepValue : 0; }

void StepGauge::ShowBar(float fill) {
  Gauge->color = GetGaugeStepColor(CurrentStepIndex);
  Gauge->fill = fill;
  GaugeBack->color = CurrentStepIndex > 0 ? GetGaugeStepColor(CurrentStepIndex - 1) : White;
  GaugeBack->fill = CurrentStepIndex > 0 ? 1 : 0;
}

void StepGauge::ShowValue() {
  CurrentStepIndex = BarIndexOf(PrevValue);
  float fill = PrevValue > 0 ? 1 : 0;
  if (OneStepValue > 0) fill = FilledFraction(PrevValue - CurrentStepIndex * OneStepValue, OneStepValue);
  ShowBar(fill);
  const bool is_last_bar = CurrentStepIndex <= 0;
  ShowOrHideText(GaugeText, !is_last_bar, engine::Format("x {0}", CurrentStepIndex + 1));
  ShowOrHideText(GaugeValueText, is_last_bar, engine::Format("{0}/{1}", PrevValue, MaxValue));
}

void StepGauge::InitializeGauge(int max) {
  EnableProcess = true;
  PrevValue = MaxValue = PrevTextUpdateValue = max;
  HalfValue = max / 2;
  ShowValue();
  RefreshBreakEffect(false);
}

void StepGauge::RefreshGauge(int change) {
  if (change == 0 || !EnableProcess) return;
  if (GaugeUpdateSequence) GaugeUpdateSequence->Complete();
  const int old_value = PrevValue;
  PrevValue = std::clamp(ClampedSum(old_value, change), 0, std::max(MaxValue, 0));
  if (PrevValue != old_value) AnimateBars(PrevValue - old_value);
}

// Animates the bars after the boss's life has changed by `change`. PrevValue must already contain the new life.
void StepGauge::AnimateBars(int change) {
  const bool down = change < 0;
  const float start_fill = Gauge->fill;
  const float change_in_bars = OneStepValue > 0 ? static_cast<float>(std::abs(change)) / OneStepValue : 0;
  const bool has_next_bar = !down || CurrentStepIndex > 0;
  const float rest_of_bar = down ? start_fill : 1 - start_fill;  // how far the current bar can still move
  // How far the change goes beyond the current bar. 1 is the length of a whole bar.
  const float overflow = has_next_bar ? std::max(change_in_bars - rest_of_bar, 0.f) : 0;

  Motion& sequence = Motion::Sequence(this);
  const auto add_motion = [&](float end) -> Motion& {
    Motion& segment = Motion::To(*Gauge, &Picture::fill, end, StepTime);
    sequence.Append(segment);
    return segment;
  };
  const Action<> change_bar{this, [this, down] { ChangeGaugeStep(down); }};
  Motion& first = add_motion(std::clamp(down ? start_fill - change_in_bars : start_fill + change_in_bars, 0.f, 1.f));
  first.OnStarted = {this, [this, start_fill] {
    if (CurrentStepIndex <= 0) AnimateValueTo(PrevValue);
    Gauge->fill = start_fill;
  }};
  if (overflow > 0) {
    first.OnComplete = change_bar;
    const int whole_bars = static_cast<int>(overflow);
    for (int i = 0; i < whole_bars; ++i) add_motion(down ? 0 : 1).OnComplete = change_bar;
    const float rest = overflow - static_cast<float>(whole_bars);
    add_motion(down ? 1 - rest : rest);
  }
  sequence.OnComplete = {this, [this] { FinishAnimation(); }};
  GaugeUpdateSequence = &sequence;
}

void StepGauge::FinishAnimation() {
  ProcessRefreshComplete();
  if (!IsPlayBattle) {
    if (PrevValue <= HalfValue) RefreshBreakEffect(true);
  } else if (CurrentStepIndex <= 0 && PrevValue > 0) {
    Battle().ShowBossMonsterHUD();
  }
}

void StepGauge::ChangeGaugeStep(bool down) {
  CurrentStepIndex = std::max(CurrentStepIndex + (down ? -1 : 1), 0);
  ShowBar(down ? 1 : 0);
  PrevTextUpdateValue = std::min(MaxValue, OneStepValue * (CurrentStepIndex + 1));
  if (CurrentStepIndex <= 0)
    AnimateValueTo(PrevValue);
  else
    ShowOrHideText(GaugeText, true, engine::Format("x {0}", CurrentStepIndex + 1));
}

void StepGauge::ProcessRefreshComplete() {
  if (number_animation_) number_animation_->Stop();
  ShowValue();
}

void StepGauge::AnimateValueTo(int value) {
  if (number_animation_) number_animation_->Stop();
  number_animation_ = StartRoutine(RefreshGaugeText(value));
}

Routine StepGauge::RefreshGaugeText(int value) {
  ShowOrHideText(GaugeText, false);
  if (!GaugeValueText) co_return;
  GaugeValueText->SetObjectActive(true);
  const int start_value = std::exchange(PrevTextUpdateValue, value);
  if (start_value == value) co_return;
  for (float t = 0; t < 1;) {
    t += engine::Clock::delta * CountSpeed;
    GaugeValueText->text = engine::Format("{0}/{1}", engine::Mix(start_value, value, t), MaxValue);
    co_await NextFrame{};
  }
}

void StepGauge::PlayGaugeEffect() {
  if (!GaugeEffect->object().active()) return;
  if (GaugeEffectSequence) GaugeEffectSequence->Complete();
  GaugeEffect->color = White;
  Motion& flash = Motion::Sequence(this);
  flash.Append(Motion::To(*GaugeEffect, &Picture::color, Clear, FlashTime));
  flash.Append(Motion::To(*GaugeEffect, &Picture::color, White, FlashTime));
  GaugeEffectSequence = &flash;
}

void StepGauge::SetCharacterDieProcess() {
  RefreshBreakEffect(false);
  if (GaugeUpdateSequence) GaugeUpdateSequence->Complete();
  PrevValue = PrevTextUpdateValue = 0;
  ProcessRefreshComplete();
  EnableProcess = false;
}

void StepGauge::RefreshBreakEffect(bool visible) {
  GaugeEffect->SetObjectActive(visible);
  BreakImage->SetObjectActive(visible);
  IsBreakeState = visible;
}
