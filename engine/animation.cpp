#include "engine/animation.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/assets.h"
#include "engine/engine.h"

using engine::Animation, engine::AnimationEvent, engine::Description, engine::Movement;

RECORD(AnimationEvent, time, name, text, number, value)
RECORD(Animation, length, loop, blend, ease, parts, events)

// Makes a value of the numbers that follow the time in a key.
template <class T>
using Read = T (*)(const List<float>& key);
template <class T>
using Write = List<float> (*)(const T& value);

template <class T>
static void Keys(
    Description& description, const char* name, List<engine::Keyed<T>>& keys, Read<T> read, Write<T> write) {
  List<List<float>> rows;
  if (description.writes())
    for (const engine::Keyed<T>& key : keys) {
      rows.push_back(write(key.value));
      rows.back().insert(rows.back().begin(), key.time);
    }
  description.Field(name, rows);
  if (description.writes()) return;
  for (const List<float>& key : rows) {
    if (key.size() < 2 || (!keys.empty() && key[0] < keys.back().time))
      throw std::runtime_error(fmt::format("{}: a key is its time and its numbers, the earlier key first", name));
    keys.push_back({key[0], read(key)});
  }
}

static Vector3 ToVector3(const List<float>& key) {
  return {key[1], key.size() > 2 ? key[2] : 0, key.size() > 3 ? key[3] : 0};
}

static List<float> ToNumbers(const Vector3& value) { return {value.x, value.y, value.z}; }

template <>
void engine::Describe(Movement& self, Description& description) {
  Keys<Vector3>(description, "position", self.position, ToVector3, ToNumbers);
  Keys<Vector3>(description, "rotation", self.rotation,
      [](const List<float>& key) { return key.size() == 2 ? Vector3{0, 0, key[1]} : ToVector3(key); }, ToNumbers);
  Keys<Vector3>(description, "scale", self.scale, [](const List<float>& key) {
    return key.size() == 2 ? Vector3{key[1], key[1], key[1]} : Vector3{key[1], key[2], key.size() > 3 ? key[3] : 1};
  }, ToNumbers);
  Keys<Color>(description, "color", self.color, [](const List<float>& key) {
    return key.size() == 2 ? Color{1, 1, 1, key[1]} : Color{key[1], key[2], key[3], key.size() > 4 ? key[4] : 1};
  }, [](const Color& color) { return List<float>{color.r, color.g, color.b, color.a}; });
  Keys<bool>(description, "active", self.active, [](const List<float>& key) { return key[1] != 0; },
      [](const bool& active) { return List<float>{active ? 1.f : 0.f}; });
}

namespace engine {

float Animation::Length() const {
  float last = length;
  if (last > 0) return last;
  const auto include = [&](const auto& keys) {
    if (!keys.empty()) last = std::max(last, keys.back().time);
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

// The last key before the time and the first one after it. Before the first and after the last key, both are the same.
template <class T>
static std::pair<const Keyed<T>&, const Keyed<T>&> KeysAround(const List<Keyed<T>>& keys, float time) {
  const auto next = std::ranges::upper_bound(keys, time, {}, &Keyed<T>::time);
  const Keyed<T>& b = next == keys.end() ? keys.back() : *next;
  return {next == keys.begin() ? b : *std::prev(next), b};
}

template <class T>
static T ValueAt(const List<Keyed<T>>& keys, float time, Ease ease, const T& fallback) {
  if (keys.empty()) return fallback;
  const auto& [a, b] = KeysAround(keys, time);
  return b.time > a.time ? Mix(a.value, b.value, Eased(ease, (time - a.time) / (b.time - a.time))) : b.value;
}

void ReadAnimations(Component& component, const std::string& asset) {
  const AssetRef found = FindAsset(asset, AssetKind::Animation);
  if (!found) throw std::runtime_error(fmt::format("{} plays {}, which is not there", component.object().name, asset));
  try {
    ReadJson(found->bytes, [&](Description& description) { component.type().describe(component, description); });
  } catch (const std::exception& fault) {
    throw std::runtime_error(fmt::format("{}: {}", asset, fault.what()));
  }
}

// ---- playing ----

std::uint8_t AnimationPlayer::AnimatedValues(const Movement* movement) {
  if (!movement) return 0;
  return (movement->position.empty() ? 0 : Position) | (movement->rotation.empty() ? 0 : Rotation) |
         (movement->scale.empty() ? 0 : Scale) | (movement->color.empty() ? 0 : Colour);
}

AnimationPlayer::Stance AnimationPlayer::Part::Now() const {
  return {object->position, object->rotation, object->scale, graphic ? *graphic->color : Color()};
}

// Keys are relative to the value that a part has when the animation begins to set it.
void AnimationPlayer::Part::Move(std::uint8_t values) {
  const int added = values & ~animated;
  const Stance now = Now();
  if (added & Position) rest.position = now.position;
  if (added & Rotation) rest.rotation = now.rotation;
  if (added & Scale) rest.scale = now.scale;
  if (added & Colour) rest.color = now.color;
  animated |= values;
}

void AnimationPlayer::Part::Show(const Stance& stance) const {
  if (animated & Position) object->position = stance.position;
  if (animated & Rotation) object->rotation = stance.rotation;
  if (animated & Scale) object->scale = stance.scale;
  if (animated & Colour && graphic) graphic->color = stance.color;
}

AnimationPlayer::Part& AnimationPlayer::Find(SceneObject& object) {
  for (Part& part : parts_)
    if (part.object == &object) return part;
  Part& part = parts_.emplace_back();
  part.object = &object;
  part.graphic = object.Get<Graphic>();
  part.active = object.active();
  return part;
}

void AnimationPlayer::Play(SceneObject& root, const Animation& animation, bool loop, float from) {
  ++play_count_;
  std::erase_if(parts_, [](const Part& part) { return !part.object; });
  for (Part& part : parts_) part.movement = nullptr;
  for (const auto& [path, movement] : animation.parts) {
    const Ref object = path == "." ? Ref(&root) : root.Find(path);
    if (object)
      Find(*object).movement = &movement;
    else if (Ref(&root))  // otherwise the root is being destroyed
      Report(fmt::format("an animation moves {}, which {} does not have", path, root.name));
  }
  std::vector<Part> released;  // parts to hide or show again as in the template
  for (Part& part : parts_) {
    if (!part.object) continue;  // Play was called while the object is being destroyed
    part.previous = part.Now();
    part.Move(AnimatedValues(part.movement));
    const bool sets_active = part.movement && !part.movement->active.empty();
    if (std::exchange(part.sets_active, sets_active) && !sets_active) released.push_back(part);
  }
  animation_ = &animation;
  length_ = animation.Length();
  loop_ = loop && length_ > Clock::Tolerance;
  time_ = std::clamp<double>(from, 0, length_);
  events_passed_until_ = time_ - 2 * Clock::Tolerance;
  played_ = 0;
  done_ = false;
  Pose();
  for (const Part& part : released)
    if (part.object) part.object->SetActive(part.active);
}

void AnimationPlayer::ShowTemplatePose() {
  done_ = false;
  for (const Part& part : std::vector(parts_)) {  // a copy, since callbacks of SetActive may change the list
    if (part.object && part.animated) part.Show(part.rest);
    if (part.object && part.sets_active) part.object->SetActive(part.active);
  }
}

void AnimationPlayer::Stop() {
  ++play_count_;
  animation_ = nullptr;
  ShowTemplatePose();
  parts_.clear();
}

void AnimationPlayer::Pose() {
  const auto time = static_cast<float>(time_);
  const Ease ease = animation_->ease;
  const float progress = played_ < animation_->blend ? static_cast<float>(played_) / animation_->blend : 1;
  const int plays = play_count_;
  for (size_t i = 0; i < parts_.size() && plays == play_count_; ++i) {
    Part& part = parts_[i];
    if (!part.object) continue;
    Stance stance = part.rest;
    const Movement* movement = part.movement;
    std::uint8_t still_animated = part.animated;  // becomes part.animated after this pose
    if (movement) {
      stance.position = stance.position + ValueAt(movement->position, time, ease, {});
      stance.rotation = stance.rotation + ValueAt(movement->rotation, time, ease, {});
      stance.scale = stance.scale * ValueAt(movement->scale, time, ease, {1, 1, 1});
      stance.color = stance.color * ValueAt(movement->color, time, ease, {});
    }
    if (progress < 1) {
      const auto blend = [progress](auto& to, const auto& from) { to = Mix(from, to, progress); };
      blend(stance.position, part.previous.position);
      blend(stance.rotation, part.previous.rotation);
      blend(stance.scale, part.previous.scale);
      blend(stance.color, part.previous.color);
    } else {
      still_animated = AnimatedValues(movement);
    }
    part.Show(stance);
    part.animated = still_animated;
    if (part.sets_active) part.object->SetActive(KeysAround(movement->active, time).first.value);
  }
}

bool AnimationPlayer::Advance(float seconds, Callback<const AnimationEvent&> on_event) {
  if (!animation_ || done_) return done_;
  const int plays = play_count_;
  played_ += seconds;
  for (double remaining = seconds;;) {
    const double end = std::min(time_ + remaining, length_);
    remaining -= end - time_;
    std::vector<AnimationEvent> passed;
    for (const AnimationEvent& event : animation_->events)
      if (event.time > events_passed_until_ && event.time <= end + Clock::Tolerance) passed.push_back(event);
    std::ranges::stable_sort(passed, {}, &AnimationEvent::time);
    events_passed_until_ = end + Clock::Tolerance;
    for (const AnimationEvent& event : passed) {
      time_ = event.time;
      Pose();  // since `on_event` may read the positions of the parts
      if (plays == play_count_) on_event(event);
      if (plays != play_count_) return false;
    }
    time_ = end;
    if (!loop_ || end < length_ - Clock::Tolerance) break;
    time_ = 0;
    events_passed_until_ = -Clock::Tolerance;
  }
  Pose();
  const bool ended = !loop_ && time_ >= length_ - Clock::Tolerance;
  done_ = ended && played_ >= animation_->blend;  // the transition has ended, too
  return ended;
}

}  // namespace engine
