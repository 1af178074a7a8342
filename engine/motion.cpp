#include "engine/motion.h"

#include <algorithm>
#include <numbers>

#include "engine/graphics.h"
#include "engine/phases.h"
#include "engine/random.h"
#include "engine/typed_text.h"

RECORD(engine::CurveKey, time, value, in, out)
RECORD(engine::Curve, keys, smooth)

namespace engine {

static std::vector<std::unique_ptr<Motion>>& all = *new std::vector<std::unique_ptr<Motion>>;

// ---- curves and eases ----

float Curve::At(float time) const {
  if (keys.empty()) return time;
  const auto next = std::ranges::upper_bound(keys, time, {}, &CurveKey::time);
  if (next == keys.begin()) return next->value;
  const CurveKey& a = *std::prev(next);
  if (next == keys.end()) return a.value;
  const CurveKey& b = *next;
  const float span = b.time - a.time, t = (time - a.time) / span;
  if (!smooth) return Mix(a.value, b.value, t);
  const float u = 1 - t;
  return a.value * (1 + 2 * t) * u * u + b.value * (3 - 2 * t) * t * t + (a.out * u - b.in * t) * t * u * span;
}

float Eased(Ease ease, float t) {
  constexpr float Overshoot = 1.70158f;  // by a tenth of the way
  if (t <= 0 || t >= 1) return t;
  const float left = 1 - t;
  switch (ease) {
    case Ease::OutQuad: return 1 - left * left;
    case Ease::Linear: return t;
    case Ease::InQuad: return t * t;
    case Ease::InOutQuad: return t < 0.5f ? 2 * t * t : 1 - 2 * left * left;
    case Ease::OutBack: return 1 - left * left * ((Overshoot + 1) * left - Overshoot);
    case Ease::InBack: return t * t * ((Overshoot + 1) * t - Overshoot);
    case Ease::OutCubic: return 1 - left * left * left;
    case Ease::InCubic: return t * t * t;
    case Ease::InOutSine: return 0.5f - 0.5f * std::cos(t * std::numbers::pi_v<float>);
  }
  return t;
}

float Motion::Progress(double time, bool forward) const {
  const float t = duration_ > 0 ? static_cast<float>(time / duration_) : static_cast<float>(forward);
  const float eased = curve_ ? curve_->At(t * curve_->keys.back().time) : engine::Eased(ease_, t);
  return loop_type_ == LoopType::Incremental ? eased + static_cast<float>(loop_) : eased;
}

// ---- kinds of motions ----

Motion& Motion::Add(Motion* made) { return *all.emplace_back(made); }

Motion& Motion::Sequence(Ref<Object> owner) { return Add(new Motion(owner, 0)); }

Motion& Motion::Shake(SceneObject& object, float duration, float strength, int vibrato, float randomness) {
  List<Vector3> places{{}};
  const int count = std::max(static_cast<int>(static_cast<float>(vibrato) * duration), 2);
  float angle = Random::Range(0.f, 360.f);
  for (int i = 1; i < count; ++i) {
    const float reach = strength * static_cast<float>(count - i) / static_cast<float>(count);
    places.push_back(Quaternion::Degrees({0, 0, angle}) * Vector3{reach, 0, 0});
    angle += 180 + Random::Range(-randomness, randomness);
  }
  places.push_back({});
  const auto shake = [&object, places, rest = std::optional<Vector3>()](float t) mutable {
    if (!rest) rest = object.position;
    const float position = t * static_cast<float>(places.size() - 1);
    const size_t index = std::min(static_cast<size_t>(position), places.size() - 2);
    object.position = *rest + Mix(places[index], places[index + 1], position - static_cast<float>(index));
  };
  return Run(&object, duration, shake).Eased(Ease::Linear);
}

static size_t TagLength(std::string_view text) {
  if (text.size() < 3 || text[0] != '<' || (text[1] != '/' && !std::isalpha(static_cast<unsigned char>(text[1]))))
    return 0;
  const size_t end = text.find_first_of("<>", 1);
  return end != text.npos && text[end] == '>' ? end + 1 : 0;
}

Motion& Motion::Type(Label& label, const std::string& text, float speed) {
  int letters = 0, units = 0;
  const auto for_each_letter = [](std::string_view left, auto&& take) {
    while (!left.empty()) {
      const size_t tag = TagLength(left);
      size_t length = std::max<size_t>(tag, 1);
      while (!tag && length < left.size() && (left[length] & 0xC0) == 0x80) ++length;
      take(left.substr(0, length), tag > 0, length == 4 ? 2 : 1);
      left.remove_prefix(length);
    }
  };
  for_each_letter(text, [&](std::string_view part, bool tag, int size) {
    units += tag ? static_cast<int>(part.size()) : size;
    letters += !tag;
  });
  Ref typed_text = label.object().Get<TypedText>();
  if (!typed_text) typed_text = &label.object().Add<TypedText>();
  const auto type = [&label, typed_text, text, letters, for_each_letter](float t) {
    std::string typed;
    size_t read = 0, end = 0;  // bytes of `text`: those visited, and those up to the last visible letter
    int left = static_cast<int>(std::round(t * static_cast<float>(letters)));
    for_each_letter(text, [&](std::string_view part, bool tag, int) {
      read += part.size();
      if (!tag && left-- <= 0) return;
      typed += part;
      if (!tag) end = read;
    });
    if (typed_text) {
      typed_text->part = typed;
      typed_text->whole = text;
      typed_text->end = typed.size() < text.size() ? end : text.size();
    }
    label.text = std::move(typed);
  };
  return Run(&label, speed > 0 ? static_cast<float>(units) / speed : 0, type).Eased(Ease::Linear);
}

// ---- settings ----

Motion& Motion::Delay(float seconds) {
  delay_ = seconds;
  position_ = -seconds;
  return *this;
}
Motion& Motion::Eased(Ease ease) {
  ease_ = ease;
  curve_ = nullptr;
  return *this;
}
Motion& Motion::Eased(const Curve& curve) {
  if (!curve.keys.empty()) curve_ = std::make_shared<Curve>(curve);
  return *this;
}
Motion& Motion::AutoKill(bool kill) {
  auto_kill_ = kill;
  return *this;
}
Motion& Motion::Loops(int loops, LoopType type) {
  loops_ = loops < 0 ? -1 : std::max(loops, 1);
  loop_type_ = type;
  return *this;
}

// ---- sequences ----

Motion& Motion::Append(Motion& part) {
  DropEndedParts();
  return Insert(part, duration_);
}
Motion& Motion::Append(float seconds) { return Append(Add(new Motion(owner_, seconds))); }
Motion& Motion::Append(Action<> action) {
  Motion& moment = Add(new Motion(owner_, 0));
  moment.OnStarted = std::move(action);
  return Append(moment);
}
Motion& Motion::Join(Motion& part) {
  DropEndedParts();
  return Insert(part, last_start_);
}
Motion& Motion::Prepend(float seconds) {
  DropEndedParts();
  for (Entry& entry : parts_) {
    entry.start += seconds;
    entry.end += seconds;
  }
  duration_ += parts_.empty() ? 0 : seconds;
  return Insert(Add(new Motion(owner_, seconds)), 0);
}

Motion& Motion::Insert(Motion& part, double start) {
  last_start_ = start = std::max(start, parts_time_);  // a part that is added late starts now
  start += part.delay_;
  part.sequence_ = this;
  const Entry entry{&part, start, start + part.Length()};
  parts_.insert(std::ranges::upper_bound(parts_, start, {}, &Entry::start), entry);
  duration_ = std::max(duration_, entry.end);
  if (phase_ == Phase::Done) phase_ = Phase::Running;
  return *this;
}

void Motion::DropEndedParts() {
  if (!std::erase_if(parts_, [this](const Entry& entry) { return !entry.part || entry.part->sequence_ != this; }))
    return;
  duration_ = 0;
  for (const Entry& entry : parts_) duration_ = std::max(duration_, entry.end);
  last_start_ = std::min(last_start_, duration_);
  if (parts_.empty()) {
    position_ = std::min(position_, 0.0);
    parts_time_ = 0;
    loop_ = 0;
  }
}

void Motion::JumpParts(bool to_end) {
  for (size_t i = 0; i < parts_.size(); ++i)
    if (const Ref<Motion> part = parts_[to_end ? i : parts_.size() - 1 - i].part) part->Jump(to_end);
  parts_time_ = to_end ? duration_ : 0;
}

// ---- playing ----

void Motion::Control(int direction) {
  ++control_count_;
  controlled_in_ = Clock::frame;
  sequence_ = nullptr;
  direction_ = static_cast<std::int8_t>(direction);
}

void Motion::Play() { Control(1); }
void Motion::Pause() { Control(0); }
void Motion::PlayBackwards() {
  Control(-1);
  if (phase_ == Phase::Waiting) {  // the next frame calls OnRewound
    phase_ = Phase::Running;
    position_ = 0;
  }
}
void Motion::Restart() {
  Control(1);
  Jump(false);
  position_ = -delay_;
}
void Motion::Rewind() {
  PlayBackwards();
  Backward(0);
}
void Motion::Complete() {
  if (!std::isfinite(Length())) return;
  Control(1);
  Forward(Length());
}

void Motion::Kill() {
  if (std::exchange(phase_, Phase::Killed) == Phase::Killed) return;
  ++control_count_;
  InvalidateRefs();
  for (const Entry& entry : parts_)
    if (entry.part && entry.part->sequence_ == this) entry.part->Kill();
}

void Motion::KillAll() {
  for (size_t i = 0; i < all.size(); ++i) all[i]->Kill();
}
size_t Motion::Count() {
  return static_cast<size_t>(
      std::ranges::count_if(all, [](const auto& motion) { return motion->phase_ != Phase::Killed; }));
}
bool Motion::IsPlaying() const {
  return phase_ != Phase::Killed && (sequence_ ? sequence_->IsPlaying() : direction_ != 0);
}

void Motion::AlsoOnComplete(Action<> action) {
  Event<> both;
  both.Add(OnComplete);
  both.Add(std::move(action));
  OnComplete = {this, [both] { both(); }};
}

// Returns false when the callback gave this motion another order, such as Play or Kill.
bool Motion::Call(const Action<>& hook) {
  const auto control_count = control_count_;
  if (hook) Guarded(hook);
  return control_count == control_count_;
}

void Motion::Forward(double to) {
  if (!owner_) {  // a sequence or Complete() may get here before RunMotions does
    Kill();
    return;
  }
  if (phase_ == Phase::Done || phase_ == Phase::Killed) {
    direction_ = 0;
    return;
  }
  if (to < 0) {
    position_ = to;
    return;
  }
  if (phase_ == Phase::Waiting) {
    phase_ = Phase::Running;
    if (!Call(OnStarted)) return;
  }
  while (true) {
    const auto control_count = control_count_;
    const double start = LoopStart(), end = start + duration_;
    const bool ends = to >= end - Clock::Tolerance;
    position_ = ends ? end : to;
    ApplyAt(position_ - start, true);
    if (!ends || control_count != control_count_) return;
    const bool last = duration_ <= 0 || loop_ + 1 == loops_;
    if (last) {
      phase_ = Phase::Done;
      direction_ = 0;
    } else {
      ++loop_;
      if (loop_type_ != LoopType::Yoyo) JumpParts(false);
    }
    if (!Call(OnStepComplete)) return;
    if (!last) continue;
    if (Call(OnComplete) && auto_kill_ && !sequence_) Kill();
    return;
  }
}

void Motion::Backward(double to) {
  if (!owner_) {
    Kill();
    return;
  }
  if (phase_ == Phase::Waiting || phase_ == Phase::Killed || (to > 0 && to >= Length())) return;
  phase_ = Phase::Running;
  while (true) {
    const auto control_count = control_count_;
    const double start = LoopStart();
    const bool starts = to <= start + Clock::Tolerance;
    position_ = starts ? start : to;
    ApplyAt(position_ - start, false);
    if (!starts || control_count != control_count_) return;
    if (loop_ == 0) break;
    --loop_;
    if (loop_type_ != LoopType::Yoyo) JumpParts(true);
  }
  phase_ = Phase::Waiting;
  direction_ = 0;
  if (Call(OnStepComplete)) Call(OnRewound);
}

// A sequence advances from one start or end of a part to the next, so that callbacks run in the right order, however
// long the frame was.
void Motion::ApplyAt(double time, bool forward) {
  if (TurnsBack()) {
    time = duration_ - time;
    forward = !forward;
  }
  if (!std::exchange(has_begun_, true)) Begin();
  Apply(Progress(time, forward));
  const auto next_edge = [&] {
    double next = time;
    for (const Entry& entry : parts_)
      for (const double edge : {entry.start, entry.end})
        if (forward ? edge > parts_time_ && edge < next : edge < parts_time_ && edge > next) next = edge;
    return next;
  };
  const auto control_count = control_count_;
  for (bool arrived = parts_.empty(); !arrived;) {
    const double next = next_edge();
    arrived = next == time;
    parts_time_ = next;
    for (size_t i = 0; i < parts_.size(); ++i) {
      const Entry entry = parts_[forward ? i : parts_.size() - 1 - i];
      if (!entry.part || entry.part->sequence_ != this) continue;
      if (forward) {
        entry.part->Forward(next - entry.start);
      } else {
        entry.part->Backward(next - entry.start);
      }
      if (control_count != control_count_) return;
    }
  }
}

// Jumps to the start or the end without running callbacks.
void Motion::Jump(bool to_end) {
  if (!owner_) {
    Kill();
    return;
  }
  loop_ = to_end ? std::max(loops_, 1) - 1 : 0;
  position_ = to_end ? Length() : 0;
  phase_ = to_end ? Phase::Done : Phase::Waiting;
  const bool at_end = to_end != TurnsBack();
  JumpParts(at_end);
  if (has_begun_) Apply(Progress(at_end ? duration_ : 0, at_end));
}

void Motion::Advance(float elapsed) {
  DropEndedParts();
  const double to = position_ + elapsed * direction_;
  if (direction_ > 0) {
    Forward(to);
  } else {
    Backward(std::max(to, 0.0));
  }
}

void RunMotions() {
  for (size_t i = 0; i < all.size(); ++i) {
    Motion& motion = *all[i];
    if (motion.phase_ == Motion::Phase::Killed) continue;
    if (!motion.owner_)
      motion.Kill();
    else if (motion.direction_ && !motion.sequence_ && motion.controlled_in_ != Clock::frame)
      Guarded([&] { motion.Advance(Clock::delta); });
  }
  std::erase_if(all, [](const auto& motion) { return motion->phase_ == Motion::Phase::Killed; });
}

}  // namespace engine
