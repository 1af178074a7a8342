#include "battle_view/step_gauge.h"

#include "battle_view/battle_manager.h"
#include "engine/amount.h"
#include "engine/format.h"

COMPONENT(StepGauge, Component) {
  FIELDS(GaugeBack, Gauge, GaugeText, GaugeValueText, GaugeEffect, BreakImage, OneStepValue, GaugeStepColors)
}

static constexpr float StepTime = 0.5f, FlashTime = 0.05f, CountSpeed = 0.3f;
static constexpr Color White{1, 1, 1, 1}, Clear{1, 1, 1, 0};

static void Show(const Ref<Label>& label, bool shown, const std::string& text = "") {
  if (!label) return;
  label->SetShown(shown);
  label->text = shown ? text : "";
}

// The bars use the five colours in turn, starting with the last bar.
Color StepGauge::GetGaugeStepColor(int index) const {
  constexpr size_t Colors = 5;
  return index < 0 || GaugeStepColors.size() < Colors ? White : GaugeStepColors[static_cast<size_t>(index) % Colors];
}

// A value that exactly fills a bar belongs to that bar.
int StepGauge::StepOf(int value) const { return value > 0 && OneStepValue > 0 ? (value - 1) / OneStepValue : 0; }

void StepGauge::ShowBar(float fill) {
  Gauge->color = GetGaugeStepColor(CurrentStepIndex);
  Gauge->fill = fill;
  GaugeBack->color = CurrentStepIndex > 0 ? GetGaugeStepColor(CurrentStepIndex - 1) : White;
  GaugeBack->fill = CurrentStepIndex > 0 ? 1 : 0;
}

void StepGauge::ShowValue() {
  CurrentStepIndex = StepOf(PrevValue);
  const int rest = OneStepValue > 0 ? PrevValue % OneStepValue : 0;
  ShowBar(PrevValue <= 0 ? 0 : rest == 0 ? 1 : static_cast<float>(rest) / static_cast<float>(OneStepValue));
  const bool last = CurrentStepIndex <= 0;
  Show(GaugeText, !last, engine::Format("x {0}", CurrentStepIndex + 1));
  Show(GaugeValueText, last, engine::Format("{0}/{1}", PrevValue, MaxValue));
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
  const int before = std::exchange(PrevValue, std::clamp(Sum(PrevValue, change), 0, std::max(MaxValue, 0)));
  if (PrevValue == before) return;
  const bool down = PrevValue < before;
  const float start = Gauge->fill,
              part = OneStepValue > 0 ? static_cast<float>(std::abs(PrevValue - before)) / OneStepValue : 0;
  const bool last = down && CurrentStepIndex <= 0;
  float over = last ? 0 : std::max(part - (down ? start : 1 - start), 0.f);  // change beyond the current bar, in bars

  Motion& sequence = Motion::Sequence(this);
  const auto move = [&](float end) -> Motion& {
    Motion& segment = Motion::To(*Gauge, &Picture::fill, end, StepTime);
    sequence.Append(segment);
    return segment;
  };
  const Action<> next{this, [this, down] { ChangeGaugeStep(down); }};
  Motion& first = move(std::clamp(down ? start - part : start + part, 0.f, 1.f));
  first.OnStarted = {this, [this, start] {
    if (CurrentStepIndex <= 0) CountTo(PrevValue);
    Gauge->fill = start;
  }};
  if (over > 0) {
    first.OnComplete = next;
    for (; over >= 1; --over) move(down ? 0 : 1).OnComplete = next;
    move(down ? 1 - over : over);
  }
  sequence.OnComplete = {this, [this] {
    ProcessRefreshComplete();
    if (!IsPlayBattle) {
      if (PrevValue <= HalfValue) RefreshBreakEffect(true);
    } else if (CurrentStepIndex <= 0 && PrevValue > 0) {
      Battle().ShowBossMonsterHUD();
    }
  }};
  GaugeUpdateSequence = &sequence;
}

void StepGauge::ChangeGaugeStep(bool down) {
  CurrentStepIndex = std::max(CurrentStepIndex + (down ? -1 : 1), 0);
  ShowBar(down ? 1 : 0);
  PrevTextUpdateValue = std::min(MaxValue, OneStepValue * (CurrentStepIndex + 1));
  if (CurrentStepIndex <= 0)
    CountTo(PrevValue);
  else
    Show(GaugeText, true, engine::Format("x {0}", CurrentStepIndex + 1));
}

void StepGauge::ProcessRefreshComplete() {
  if (counting_) counting_->Stop();
  ShowValue();
}

void StepGauge::CountTo(int value) {
  if (counting_) counting_->Stop();
  counting_ = StartRoutine(RefreshGaugeText(value));
}

Routine StepGauge::RefreshGaugeText(int value) {
  Show(GaugeText, false);
  if (!GaugeValueText) co_return;
  GaugeValueText->SetShown(true);
  const int start = std::exchange(PrevTextUpdateValue, value);
  for (float t = start == value ? 1 : 0; t < 1;) {
    t += engine::Clock::delta * CountSpeed;
    GaugeValueText->text = engine::Format("{0}/{1}", engine::Mix(start, value, t), MaxValue);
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
  GaugeEffect->SetShown(visible);
  BreakImage->SetShown(visible);
  IsBreakeState = visible;
}
