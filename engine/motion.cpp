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

static std::vector<std::unique_ptr<Motion>>& all_motions = *new std::vector<std::unique_ptr<Motion>>;

static constexpr bool ToStart = false, ToEnd = true;       // arguments for Jump and JumpParts
static constexpr bool Forwards = true, Backwards = false;  // arguments for ApplyAt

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
  // A cubic Hermite curve.
  return a.value * (1 + 2 * t) * u * u + b.value * (3 - 2 * t) * t * t + (a.out * u - b.in * t) * t * u * span;
}

float Eased(Ease ease, float progress) {
  constexpr float Overshoot = 1.70158f;  // makes OutBack and InBack overshoot by a tenth of the way
  if (progress <= 0 || progress >= 1) return progress;
  const float remaining = 1 - progress;
  switch (ease) {
    case Ease::OutQuad: return 1 - remaining * remaining;
    case Ease::Linear: return progress;
    case Ease::InQuad: return progress * progress;
    case Ease::InOutQuad: return progress < 0.5f ? 2 * progress * progress : 1 - 2 * remaining * remaining;
    case Ease::OutBack: return 1 - remaining * remaining * ((Overshoot + 1) * remaining - Overshoot);
    case Ease::InBack: return progress * progress * ((Overshoot + 1) * progress - Overshoot);
    case Ease::OutCubic: return 1 - remaining * remaining * remaining;
    case Ease::InCubic: return progress * progress * progress;
    case Ease::InOutSine: return 0.5f - 0.5f * std::cos(progress * std::numbers::pi_v<float>);
  }
  return progress;
}

float Motion::Progress(double time, bool forward) const {
  // A motion of length 0 is at its end when it plays forwards, and at its start when it plays backwards.
  const float t = duration_ > 0 ? static_cast<float>(time / duration_) : static_cast<float>(forward);
  const float eased = curve_ ? curve_->At(t * curve_->keys.back().time) : engine::Eased(ease_, t);
  return loop_type_ == LoopType::Incremental ? eased + static_cast<float>(loop_index_) : eased;
}

// ---- kinds of motions ----

Motion& Motion::Add(Motion* made) { return *all_motions.emplace_back(made); }

Motion& Motion::Sequence(Ref<Object> owner) { return Add(new Motion(owner, 0)); }

Motion& Motion::Shake(SceneObject& object, float duration, float strength) {
  constexpr float ShakesPerSecond = 10;
  // Each shake goes in the direction opposite to the previous one, changed at random by up to this many degrees.
  constexpr float MaxDeviation = 90;
  List<Vector3> offsets{Vector3()};  // the first and the last offset are 0
  const int count = std::max(static_cast<int>(ShakesPerSecond * duration), 2);
  float angle = Random::Range(0.f, 360.f);
  for (int i = 1; i < count; ++i) {
    const float distance = strength * static_cast<float>(count - i) / static_cast<float>(count);
    offsets.push_back(Quaternion::FromDegrees({0, 0, angle}) * Vector3{distance, 0, 0});
    angle += 180 + Random::Range(-MaxDeviation, MaxDeviation);
  }
  offsets.push_back(Vector3());
  const auto apply = [&object, offsets, original_position = std::optional<Vector3>()](float t) mutable {
    if (!original_position) original_position = object.position;
    const float position = t * static_cast<float>(offsets.size() - 1);
    const size_t index = std::min(static_cast<size_t>(position), offsets.size() - 2);
    object.position =
        *original_position + Mix(offsets[index], offsets[index + 1], position - static_cast<float>(index));
  };
  return Run(&object, duration, apply).Eased(Ease::Linear);
}

// Returns the length of the tag with which the text begins, or 0.
static size_t LeadingTagLength(std::string_view text) {
  if (text.size() < 3 || text[0] != '<' || (text[1] != '/' && !std::isalpha(static_cast<unsigned char>(text[1]))))
    return 0;
  const size_t end = text.find_first_of("<>", 1);
  return end != text.npos && text[end] == '>' ? end + 1 : 0;
}

// Calls visit(part, is_tag) for each letter and each tag of the text.
template <class Visit>
static void ForEachLetterOrTag(std::string_view text, Visit visit) {
  while (!text.empty()) {
    const size_t tag_length = LeadingTagLength(text);
    const bool is_tag = tag_length > 0;
    size_t length = is_tag ? tag_length : 1;
    while (!is_tag && length < text.size() && (text[length] & 0xC0) == 0x80) ++length;  // continuation bytes in UTF-8
    visit(text.substr(0, length), is_tag);
    text.remove_prefix(length);
  }
}

Motion& Motion::TypeText(Label& label, const std::string& text, float speed) {
  // The duration depends on the text's length in UTF-16 units, including the tags, although these are never shown.
  int letter_count = 0, utf16_length = 0;
  ForEachLetterOrTag(text, [&](std::string_view part, bool is_tag) {
    if (is_tag) {
      utf16_length += static_cast<int>(part.size());
    } else {
      ++letter_count;
      utf16_length += part.size() == 4 ? 2 : 1;  // a letter of 4 bytes in UTF-8 has 2 units in UTF-16
    }
  });
  Ref typed_text = label.object().Get<TypedText>();
  if (!typed_text) typed_text = &label.object().Add<TypedText>();
  const auto apply = [&label, typed_text, text, letter_count](float progress) {
    int letters_to_show = static_cast<int>(std::round(progress * static_cast<float>(letter_count)));
    std::string shown;
    size_t part_end = 0;         // where the visited letter or tag ends in `text`
    size_t last_letter_end = 0;  // where the last letter that is shown ends in `text`
    ForEachLetterOrTag(text, [&](std::string_view part, bool is_tag) {
      part_end += part.size();
      if (is_tag) {
        shown += part;  // all tags are kept, so that none is left open
      } else if (letters_to_show > 0) {
        --letters_to_show;
        shown += part;
        last_letter_end = part_end;
      }
    });
    if (typed_text) {
      typed_text->part = shown;
      typed_text->whole = text;
      typed_text->end = shown.size() < text.size() ? last_letter_end : text.size();
    }
    label.text = std::move(shown);
  };
  return Run(&label, speed > 0 ? static_cast<float>(utf16_length) / speed : 0, apply).Eased(Ease::Linear);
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
  loop_count_ = loops < 0 ? -1 : std::max(loops, 1);
  loop_type_ = type;
  return *this;
}

// ---- sequences ----

Motion& Motion::Append(Motion& part) {
  RemoveDetachedParts();
  return Insert(part, duration_);
}
Motion& Motion::Append(float seconds) { return Append(Add(new Motion(owner_, seconds))); }
Motion& Motion::Append(Action<> action) {
  Motion& empty_part = Add(new Motion(owner_, 0));
  empty_part.OnStarted = std::move(action);
  return Append(empty_part);
}
Motion& Motion::Join(Motion& part) {
  RemoveDetachedParts();
  return Insert(part, join_start_);
}
Motion& Motion::Prepend(float seconds) {
  RemoveDetachedParts();
  for (Entry& entry : parts_) {
    entry.start += seconds;
    entry.end += seconds;
  }
  duration_ += parts_.empty() ? 0 : seconds;
  return Insert(Add(new Motion(owner_, seconds)), 0);
}

Motion& Motion::Insert(Motion& part, double start) {
  join_start_ = std::max(start, parts_time_);  // a part that is added while the sequence plays can't start in the past
  part.sequence_ = this;
  const double start_after_delay = join_start_ + part.delay_;
  const Entry entry{&part, start_after_delay, start_after_delay + part.Length()};
  parts_.insert(std::ranges::upper_bound(parts_, entry.start, {}, &Entry::start), entry);
  duration_ = std::max(duration_, entry.end);
  if (phase_ == Phase::Done) phase_ = Phase::Running;
  return *this;
}

void Motion::RemoveDetachedParts() {
  if (!std::erase_if(parts_, [this](const Entry& entry) { return !entry.IsPartOf(*this); })) return;
  duration_ = 0;
  for (const Entry& entry : parts_) duration_ = std::max(duration_, entry.end);
  join_start_ = std::min(join_start_, duration_);
  if (parts_.empty()) {
    position_ = std::min(position_, 0.0);
    parts_time_ = 0;
    loop_index_ = 0;
  }
}

void Motion::JumpParts(bool to_end) {
  for (size_t i = 0; i < parts_.size(); ++i) {
    const Entry entry = parts_[to_end ? i : parts_.size() - 1 - i];
    if (entry.IsPartOf(*this)) entry.part->Jump(to_end);
  }
  parts_time_ = to_end ? duration_ : 0;
}

// ---- playing ----

void Motion::SetDirection(int direction) {
  ++control_count_;
  control_frame_ = Clock::frame;
  sequence_ = nullptr;
  direction_ = static_cast<std::int8_t>(direction);
}

void Motion::Play() { SetDirection(1); }
void Motion::Pause() { SetDirection(0); }
void Motion::PlayBackwards() {
  SetDirection(-1);
  // A motion that hasn't begun is treated as if it had just begun, so that OnRewound is called for it, too.
  if (phase_ == Phase::Waiting) {
    phase_ = Phase::Running;
    position_ = 0;
  }
}
void Motion::Restart() {
  SetDirection(1);
  Jump(ToStart);
  position_ = -delay_;
}
void Motion::Rewind() {
  PlayBackwards();
  PlayBackwardTo(0);
}
void Motion::Complete() {
  if (!std::isfinite(Length())) return;
  SetDirection(1);
  PlayForwardTo(Length());
}

void Motion::Kill() {
  if (std::exchange(phase_, Phase::Killed) == Phase::Killed) return;
  ++control_count_;
  InvalidateRefs();
  for (const Entry& entry : parts_)
    if (entry.IsPartOf(*this)) entry.part->Kill();
}

void Motion::KillAll() {
  for (size_t i = 0; i < all_motions.size(); ++i) all_motions[i]->Kill();
}
size_t Motion::Count() {
  return static_cast<size_t>(
      std::ranges::count_if(all_motions, [](const auto& motion) { return motion->phase_ != Phase::Killed; }));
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

// Returns false if the callback has called a function such as Play, Pause or Kill on this motion. The caller must then
// return at once, so that it doesn't undo the effect of that function.
bool Motion::RunCallback(const Action<>& callback) {
  const auto control_count = control_count_;
  if (callback) Guarded(callback);
  return control_count == control_count_;
}

void Motion::PlayForwardTo(double position) {
  if (!owner_) {  // the owner was destroyed after RunMotions had checked it
    Kill();
    return;
  }
  if (phase_ == Phase::Done || phase_ == Phase::Killed) {
    direction_ = 0;
    return;
  }
  if (position < 0) {
    position_ = position;
    return;
  }
  if (phase_ == Phase::Waiting) {
    phase_ = Phase::Running;
    if (!RunCallback(OnStarted)) return;
  }
  while (true) {
    const auto control_count = control_count_;
    const double start = LoopStart(), end = start + duration_;
    const bool reaches_end = position >= end - Clock::Tolerance;
    position_ = reaches_end ? end : position;
    ApplyAt(position_ - start, Forwards);
    const bool was_controlled = control_count != control_count_;  // by a callback within ApplyAt
    if (!reaches_end || was_controlled) return;
    // A motion of length 0 is not repeated. With endless repetitions, this `while` would never end.
    const bool is_last_loop = duration_ <= 0 || loop_index_ + 1 == loop_count_;
    if (is_last_loop) {
      phase_ = Phase::Done;
      direction_ = 0;
    } else {
      ++loop_index_;
      if (loop_type_ != LoopType::Yoyo) JumpParts(ToStart);
    }
    if (!RunCallback(OnLoopComplete)) return;
    if (is_last_loop) break;
  }
  if (RunCallback(OnComplete) && auto_kill_ && !sequence_) Kill();
}

void Motion::PlayBackwardTo(double position) {
  if (!owner_) {
    Kill();
    return;
  }
  // A sequence that plays backwards calls this function for all its parts. A part that ends before the sequence's
  // current time must not move yet.
  const bool is_after_end = position > 0 && position >= Length();
  if (phase_ == Phase::Waiting || phase_ == Phase::Killed || is_after_end) return;
  phase_ = Phase::Running;
  while (true) {
    const auto control_count = control_count_;
    const double start = LoopStart();
    const bool reaches_start = position <= start + Clock::Tolerance;
    position_ = reaches_start ? start : position;
    ApplyAt(position_ - start, Backwards);
    const bool was_controlled = control_count != control_count_;
    if (!reaches_start || was_controlled) return;
    if (loop_index_ == 0) break;
    --loop_index_;
    if (loop_type_ != LoopType::Yoyo) JumpParts(ToEnd);
  }
  phase_ = Phase::Waiting;
  direction_ = 0;
  if (RunCallback(OnLoopComplete)) RunCallback(OnRewound);
}

void Motion::ApplyAt(double time, bool forward) {
  if (IsLoopReversed()) {
    time = duration_ - time;
    forward = !forward;
  }
  if (!std::exchange(has_begun_, true)) Begin();
  Apply(Progress(time, forward));
  if (!parts_.empty()) PlayPartsTo(time, forward);
}

// Plays the parts of a sequence up to `time`, in steps. Each step advances all parts, and ends at the next time at
// which any part starts or ends. With a single step, callbacks would run in the wrong order when a frame is long.
void Motion::PlayPartsTo(double time, bool forward) {
  const auto control_count = control_count_;
  for (bool arrived = false; !arrived;) {
    const double next = NextPartEdge(time, forward);
    arrived = next == time;
    parts_time_ = next;
    for (size_t i = 0; i < parts_.size(); ++i) {
      const Entry entry = parts_[forward ? i : parts_.size() - 1 - i];
      if (!entry.IsPartOf(*this)) continue;
      if (forward) {
        entry.part->PlayForwardTo(next - entry.start);
      } else {
        entry.part->PlayBackwardTo(next - entry.start);
      }
      if (control_count != control_count_) return;
    }
  }
}

// Returns the next start or end of a part on the way from parts_time_ to `time`, or `time` if there is none.
double Motion::NextPartEdge(double time, bool forward) const {
  double next = time;
  for (const Entry& entry : parts_)
    for (const double edge : {entry.start, entry.end}) {
      const bool is_nearer = forward ? edge > parts_time_ && edge < next : edge < parts_time_ && edge > next;
      if (is_nearer) next = edge;
    }
  return next;
}

// Jumps to the start or the end without running callbacks.
void Motion::Jump(bool to_end) {
  if (!owner_) {
    Kill();
    return;
  }
  loop_index_ = to_end ? std::max(loop_count_, 1) - 1 : 0;
  position_ = to_end ? Length() : 0;
  phase_ = to_end ? Phase::Done : Phase::Waiting;
  const bool to_end_value = to_end != IsLoopReversed();  // a reversed loop ends at the start value
  JumpParts(to_end_value);
  if (has_begun_) Apply(Progress(to_end_value ? duration_ : 0, to_end_value));
}

void Motion::Advance(float elapsed) {
  RemoveDetachedParts();
  const double position = position_ + elapsed * direction_;
  if (direction_ > 0) {
    PlayForwardTo(position);
  } else {
    PlayBackwardTo(std::max(position, 0.0));
  }
}

void RunMotions() {
  for (size_t i = 0; i < all_motions.size(); ++i) {
    Motion& motion = *all_motions[i];
    if (motion.phase_ == Motion::Phase::Killed) continue;
    if (!motion.owner_)
      motion.Kill();
    else if (motion.direction_ && !motion.sequence_ && motion.control_frame_ != Clock::frame)
      Guarded([&] { motion.Advance(Clock::delta); });
  }
  std::erase_if(all_motions, [](const auto& motion) { return motion->phase_ == Motion::Phase::Killed; });
}

}  // namespace engine
