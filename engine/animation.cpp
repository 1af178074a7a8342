#include "engine/animation.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/assets.h"
#include "engine/engine.h"

using engine::Animation, engine::AnimationEvent, engine::Description, engine::ObjectKeyframes;

RECORD(AnimationEvent, time, name, text, number, value)
RECORD(Animation, length, loop, blend, ease, parts, events)

// In JSON, a keyframe is a list of numbers: first its time, then its value.
template <class T>
using ReadValue = T (*)(const List<float>& numbers);  // gets the whole list, so the value begins at numbers[1]
template <class T>
using WriteValue = List<float> (*)(const T& value);  // returns only the value's numbers, without the time

template <class T>
static void DescribeKeyframes(Description& description, const char* name, List<engine::Keyframe<T>>& keyframes,
    ReadValue<T> read, WriteValue<T> write) {
  List<List<float>> rows;
  if (!description.sets_fields())
    for (const engine::Keyframe<T>& keyframe : keyframes) {
      rows.push_back(write(keyframe.value));
      rows.back().insert(rows.back().begin(), keyframe.time);
    }
  description.Field(name, rows);
  if (!description.sets_fields()) return;
  for (const List<float>& numbers : rows) {
    if (numbers.size() < 2 || (!keyframes.empty() && numbers[0] < keyframes.back().time))
      throw std::runtime_error(fmt::format(
          "{}: a keyframe must be a list of its time and its value, and must not be earlier than the previous one",
          name));
    keyframes.push_back({numbers[0], read(numbers)});
  }
}

static Vector3 ToVector3(const List<float>& numbers) {
  return {numbers[1], numbers.size() > 2 ? numbers[2] : 0, numbers.size() > 3 ? numbers[3] : 0};
}

static List<float> ToNumbers(const Vector3& value) { return {value.x, value.y, value.z}; }

template <>
void engine::Describe(ObjectKeyframes& self, Description& description) {
  DescribeKeyframes<Vector3>(description, "position", self.position, ToVector3, ToNumbers);
  DescribeKeyframes<Vector3>(description, "rotation", self.rotation, [](const List<float>& numbers) {
    return numbers.size() == 2 ? Vector3{0, 0, numbers[1]} : ToVector3(numbers);
  }, ToNumbers);
  DescribeKeyframes<Vector3>(description, "scale", self.scale, [](const List<float>& numbers) {
    return numbers.size() == 2 ? Vector3{numbers[1], numbers[1], numbers[1]}
                               : Vector3{numbers[1], numbers[2], numbers.size() > 3 ? numbers[3] : 1};
  }, ToNumbers);
  DescribeKeyframes<Color>(description, "color", self.color, [](const List<float>& numbers) {
    return numbers.size() == 2 ? Color{1, 1, 1, numbers[1]}
                               : Color{numbers[1], numbers[2], numbers[3], numbers.size() > 4 ? numbers[4] : 1};
  }, [](const Color& color) { return List<float>{color.r, color.g, color.b, color.a}; });
  DescribeKeyframes<bool>(description, "active", self.active, [](const List<float>& numbers) {
    return numbers[1] != 0;
  }, [](const bool& active) { return List<float>{active ? 1.f : 0.f}; });
}

namespace engine {

float Animation::Length() const {
  float last = length;
  if (last > 0) return last;
  const auto include = [&](const auto& keyframes) {
    if (!keyframes.empty()) last = std::max(last, keyframes.back().time);
  };
  for (const auto& [_, part] : parts) {
    include(part.position);
    include(part.rotation);
    include(part.scale);
    include(part.color);
    include(part.active);
  }
  for (const AnimationEvent& event : events) last = std::max(last, event.time);
  return last;
}

// Returns the last keyframe up to `time` and the first one after it. If only one of them exists, returns it twice.
// `keyframes` must not be empty.
template <class T>
static std::pair<const Keyframe<T>&, const Keyframe<T>&> KeyframesAround(
    const List<Keyframe<T>>& keyframes, float time) {
  const auto following = std::ranges::upper_bound(keyframes, time, {}, &Keyframe<T>::time);
  const Keyframe<T>& next = following == keyframes.end() ? keyframes.back() : *following;
  return {following == keyframes.begin() ? next : *std::prev(following), next};
}

template <class T>
static T ValueAt(const List<Keyframe<T>>& keyframes, float time, Ease ease, const T& fallback) {
  if (keyframes.empty()) return fallback;
  const auto& [previous, next] = KeyframesAround(keyframes, time);
  if (next.time <= previous.time) return next.value;
  const float progress = (time - previous.time) / (next.time - previous.time);
  return Mix(previous.value, next.value, Eased(ease, progress));
}

void ReadFieldsFromAnimationAsset(Component& component, const std::string& asset) {
  const AssetRef found = FindAsset(asset, AssetKind::Animation);
  if (!found) throw std::runtime_error(fmt::format("{} plays {}, which is not there", component.object().name, asset));
  try {
    ReadJson(found->bytes, [&](Description& description) { component.type().describe(component, description); });
  } catch (const std::exception& fault) {
    throw std::runtime_error(fmt::format("{}: {}", asset, fault.what()));
  }
}

// ---- playing ----

std::uint8_t AnimationPlayer::ValuesWithKeyframes(const ObjectKeyframes* keyframes) {
  if (!keyframes) return 0;
  return (keyframes->position.empty() ? 0 : PositionBit) | (keyframes->rotation.empty() ? 0 : RotationBit) |
         (keyframes->scale.empty() ? 0 : ScaleBit) | (keyframes->color.empty() ? 0 : ColorBit);
}

AnimationPlayer::Pose AnimationPlayer::Part::CurrentPose() const {
  return {object->position, object->rotation, object->scale, graphic ? *graphic->color : Color()};
}

AnimationPlayer::Pose AnimationPlayer::Part::PoseAt(float time, Ease ease) const {
  if (!keyframes) return rest_pose;
  return {rest_pose.position + ValueAt(keyframes->position, time, ease, {}),
      rest_pose.rotation + ValueAt(keyframes->rotation, time, ease, {}),
      rest_pose.scale * ValueAt(keyframes->scale, time, ease, {1, 1, 1}),
      rest_pose.color * ValueAt(keyframes->color, time, ease, {})};
}

void AnimationPlayer::Part::StartAnimating(std::uint8_t values) {
  const int added = values & ~animated_values;
  const Pose current = CurrentPose();
  if (added & PositionBit) rest_pose.position = current.position;
  if (added & RotationBit) rest_pose.rotation = current.rotation;
  if (added & ScaleBit) rest_pose.scale = current.scale;
  if (added & ColorBit) rest_pose.color = current.color;
  animated_values |= values;
}

void AnimationPlayer::Part::ApplyPose(const Pose& pose) const {
  if (animated_values & PositionBit) object->position = pose.position;
  if (animated_values & RotationBit) object->rotation = pose.rotation;
  if (animated_values & ScaleBit) object->scale = pose.scale;
  if (animated_values & ColorBit && graphic) graphic->color = pose.color;
}

AnimationPlayer::Part& AnimationPlayer::FindOrAddPart(SceneObject& object) {
  for (Part& part : parts_)
    if (part.object == &object) return part;
  Part& part = parts_.emplace_back();
  part.object = &object;
  part.graphic = object.Get<Graphic>();
  part.rest_active = object.active();
  return part;
}

// Updates parts_ for a new animation: removes destroyed objects, adds new ones, and sets Part::keyframes of all parts.
void AnimationPlayer::AssignKeyframes(SceneObject& root, const Animation& animation) {
  std::erase_if(parts_, [](const Part& part) { return !part.object; });
  for (Part& part : parts_) part.keyframes = nullptr;
  for (const auto& [path, keyframes] : animation.parts) {
    const Ref object = path == "." ? Ref(&root) : root.Find(path);
    if (object)
      FindOrAddPart(*object).keyframes = &keyframes;
    else if (Ref(&root))  // null if `root` was destroyed; missing parts are no error then
      Report(fmt::format("an animation moves {}, which {} does not have", path, root.name));
  }
}

void AnimationPlayer::Play(SceneObject& root, const Animation& animation, bool loop, float start_time) {
  ++animation_change_count_;
  AssignKeyframes(root, animation);
  std::vector<Part> parts_to_reset;  // parts that the previous animation showed or hid, but the new one doesn't
  for (Part& part : parts_) {
    part.start_pose = part.CurrentPose();
    part.StartAnimating(ValuesWithKeyframes(part.keyframes));
    const bool sets_active = part.keyframes && !part.keyframes->active.empty();
    if (std::exchange(part.sets_active, sets_active) && !sets_active) parts_to_reset.push_back(part);
  }
  animation_ = &animation;
  length_ = animation.Length();
  loop_ = loop && length_ > Clock::Tolerance;
  time_ = std::clamp<double>(start_time, 0, length_);
  events_passed_until_ = time_ - 2 * Clock::Tolerance;  // so that an event at the start time is not skipped
  seconds_played_ = 0;
  done_ = false;
  UpdatePose();
  // This comes last, since callbacks of SetActive may start another animation.
  for (const Part& part : parts_to_reset)
    if (part.object) part.object->SetActive(part.rest_active);
}

void AnimationPlayer::ShowRestPose() {
  done_ = false;  // so that the next Advance shows the animation again, even if it has ended
  for (const Part& part : std::vector(parts_)) {  // a copy, since callbacks of SetActive may change the list
    if (part.object && part.animated_values) part.ApplyPose(part.rest_pose);
    if (part.object && part.sets_active) part.object->SetActive(part.rest_active);
  }
}

void AnimationPlayer::Stop() {
  ++animation_change_count_;
  animation_ = nullptr;
  ShowRestPose();
  parts_.clear();
}

void AnimationPlayer::UpdatePose() {
  const auto time = static_cast<float>(time_);
  const Ease ease = animation_->ease;
  const float blend_progress =
      seconds_played_ < animation_->blend ? static_cast<float>(seconds_played_) / animation_->blend : 1;
  // If a callback of SetActive calls Play or Stop, parts_ changes, so the loop must end.
  const int count_at_start = animation_change_count_;
  for (size_t i = 0; i < parts_.size() && animation_change_count_ == count_at_start; ++i) {
    Part& part = parts_[i];
    if (!part.object) continue;
    Pose pose = part.PoseAt(time, ease);
    if (blend_progress < 1) {
      const auto blend = [&](auto& value, const auto& previous) { value = Mix(previous, value, blend_progress); };
      blend(pose.position, part.start_pose.position);
      blend(pose.rotation, part.start_pose.rotation);
      blend(pose.scale, part.start_pose.scale);
      blend(pose.color, part.start_pose.color);
    }
    part.ApplyPose(pose);
    // When the blending with the previous pose is over, values without keyframes are back in the rest pose. From then
    // on, the AnimationPlayer doesn't set them, so that other code can change them.
    if (blend_progress >= 1) part.animated_values = ValuesWithKeyframes(part.keyframes);
    if (part.sets_active) part.object->SetActive(KeyframesAround(part.keyframes->active, time).first.value);
  }
}

// Returns the next events up to `end_time`, in the order of their times, and marks them as passed. Returns copies,
// since callbacks may change the animation's events.
std::vector<AnimationEvent> AnimationPlayer::TakeEvents(double end_time) {
  std::vector<AnimationEvent> passed;
  for (const AnimationEvent& event : animation_->events)
    if (event.time > events_passed_until_ && event.time <= end_time + Clock::Tolerance) passed.push_back(event);
  std::ranges::stable_sort(passed, {}, &AnimationEvent::time);
  events_passed_until_ = end_time + Clock::Tolerance;
  return passed;
}

bool AnimationPlayer::Advance(float seconds, Callback<const AnimationEvent&> on_event) {
  if (!animation_ || done_) return done_;
  const int count_at_start = animation_change_count_;  // callbacks that call Play or Stop change the count
  seconds_played_ += seconds;
  for (double remaining = seconds;;) {  // each pass plays at most to the end of the animation
    const double end = std::min(time_ + remaining, length_);
    remaining -= end - time_;
    for (const AnimationEvent& event : TakeEvents(end)) {
      time_ = event.time;
      UpdatePose();  // since `on_event` may read the positions of the parts
      if (animation_change_count_ == count_at_start) on_event(event);
      if (animation_change_count_ != count_at_start) return false;
    }
    time_ = end;
    if (!loop_ || end < length_ - Clock::Tolerance) break;
    time_ = 0;
    events_passed_until_ = -Clock::Tolerance;
  }
  UpdatePose();
  const bool ended = !loop_ && time_ >= length_ - Clock::Tolerance;
  done_ = ended && seconds_played_ >= animation_->blend;  // until the blending is over, the pose still changes
  return ended;
}

}  // namespace engine
