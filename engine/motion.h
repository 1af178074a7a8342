#pragma once
// Motions, which change values over time.
#include <algorithm>
#include <cmath>

#include "engine/space.h"

namespace engine {

struct CurveKey {
  float time = 0, value = 0;
  float in = 0, out = 0;  // slope of the curve before and after the key
};

// A value that changes over time. It is constant before the first key and after the last one.
struct Curve {
  List<CurveKey> keys;         // sorted by time
  bool smooth = false;         // false: straight lines between the keys; true: curves with the keys' slopes
  float At(float time) const;  // returns `time` itself if there are no keys
};

enum class Ease { OutQuad, Linear, InQuad, InOutQuad, OutBack, InBack, OutCubic, InCubic, InOutSine };
// Restart: each loop is the same. Yoyo: every second loop runs backwards. Incremental: each loop starts at the value at
// which the previous one ended.
enum class LoopType { Restart, Yoyo, Incremental };

// `progress` and the result go from 0 to 1, but OutBack also returns values above 1, and InBack values below 0.
float Eased(Ease ease, float progress);

template <class T>
T Mix(const T& from, const T& to, float t) {
  return from + (to - from) * t;
}
// The result is rounded towards `from`. The difference of two ints may exceed an int, so it is calculated as a double.
inline int Mix(int from, int to, float t) {
  return static_cast<int>(from + std::trunc((static_cast<double>(to) - from) * std::clamp(t, 0.f, 1.f)));
}

class Label;

// Changes a value over game time. The engine frees the motion when it completes or its owner is destroyed, so keep only
// a Ref to it. AutoKill(false) lets it live on after it completes.
//   Motion::To(*label, &Label::color, white, 0.3f).Delay(1).OnComplete = {this, [this] { Next(); }};
class Motion : public Object {
  template <class V>
  struct RemoveDrawn {
    using Type = V;
  };
  template <class V>
  struct RemoveDrawn<Drawn<V>> {
    using Type = V;
  };
  // A member can have the type V or Drawn<V>, which redraws the screen when the value changes. For both types,
  // WithoutDrawn is V.
  template <class V>
  using WithoutDrawn = typename RemoveDrawn<V>::Type;

 public:
  // Changes a member of an object gradually to `end`. The start value is read when the motion begins. The
  // object is the motion's owner.
  template <class T, class C, class V>
  static Motion& To(T& object, V C::* member, const std::type_identity_t<WithoutDrawn<V>>& end, float duration) {
    return Make<WithoutDrawn<V>>(&object, duration, end, [&object, member]() -> WithoutDrawn<V> {
      return object.*member;
    }, [&object, member](const WithoutDrawn<V>& value) { object.*member = value; });
  }
  // Changes only one part of the member, such as a coordinate or a colour's alpha. Other code can change the other
  // parts meanwhile.
  template <class T, class C, class V, class Part>
  static Motion& To(
      T& object, V C::* member, Part WithoutDrawn<V>::* part, std::type_identity_t<Part> end, float duration) {
    return Make<Part>(&object, duration, end, [&object, member, part] {
      return static_cast<const WithoutDrawn<V>&>(object.*member).*part;
    }, [&object, member, part](Part value) {
      WithoutDrawn<V> whole = object.*member;
      whole.*part = value;
      object.*member = whole;
    });
  }
  // Changes a value that is read and set by functions, as in To(object, WorldPosition, SetWorldPosition, …).
  template <class T, class Get, class Set, class V = std::remove_cvref_t<std::invoke_result_t<Get, T&>>>
  requires std::invocable<Set, T&, const V&>
  static Motion& To(T& object, Get get, Set set, const std::type_identity_t<V>& end, float duration) {
    return Make<V>(&object, duration, end, [&object, get]() -> V { return std::invoke(get, object); },
        [&object, set](const V& value) { std::invoke(set, object, value); });
  }
  // Changes a member by `offset`. The end value is calculated when By is called, not when the motion begins.
  template <class T, class C, class V>
  static Motion& By(T& object, V C::* member, const std::type_identity_t<WithoutDrawn<V>>& offset, float duration) {
    return To(object, member, static_cast<const WithoutDrawn<V>&>(object.*member) + offset, duration);
  }
  // Move the object along the x or y axis. `end` is the new coordinate in SceneObject::position.
  static Motion& X(SceneObject& object, float end, float duration) {
    return To(object, &SceneObject::position, &Vector3::x, end, duration);
  }
  static Motion& Y(SceneObject& object, float end, float duration) {
    return To(object, &SceneObject::position, &Vector3::y, end, duration);
  }
  // Calls `apply` in each frame, with a number that goes from 0 to 1.
  template <class Apply>
  static Motion& Run(Ref<Object> owner, float duration, Apply apply) {
    return Make<float>(owner, duration, 1, [] { return 0.f; }, std::move(apply));
  }
  // Shakes the object in random directions. Its distance from the original position is up to `strength` at first, and
  // falls to 0.
  static Motion& Shake(SceneObject& object, float duration, float strength);
  // Shows a text letter by letter. `speed` is in UTF-16 units per second. Tags such as <b> take time, too, although
  // they are never shown.
  static Motion& TypeText(Label& label, const std::string& text, float speed);
  static Motion& Sequence(Ref<Object> owner);  // plays the parts that Append, Join and Prepend add

  Motion& Delay(float seconds);
  Motion& Eased(Ease ease);           // OutQuad by default
  Motion& Eased(const Curve& curve);  // the curve is stretched to the motion's length; an empty one is ignored
  Motion& AutoKill(bool kill);        // whether it is killed when it completes; true by default
  Motion& Loops(int loops, LoopType type = LoopType::Restart);  // endless if `loops` is below 0

  // These functions add a part to a sequence. Call Delay and Loops on the part before you add it, since later changes
  // of its length are ignored. Calling Play, PlayBackwards, Pause, Restart, Rewind or Complete on a part removes the
  // part from its sequence.
  Motion& Append(Motion& part);     // starts the part when all parts added so far have ended
  Motion& Append(float seconds);    // adds a pause after all parts added so far
  Motion& Append(Action<> action);  // calls the action when all parts added so far have ended
  // Starts `part` together with the part, pause or action that was added last. If both have delays, the delays begin at
  // the same time.
  Motion& Join(Motion& part);
  Motion& Prepend(float seconds);  // adds a pause before all parts added so far

  // Play and PlayBackwards continue from the point that the motion has reached.
  void Play();
  void PlayBackwards();
  void Pause();
  void Restart();   // from the start, including the delay
  void Rewind();    // jumps back to the start and runs callbacks such as OnRewound
  void Complete();  // jumps to the end and runs the remaining callbacks; does nothing to an endless motion
  void Kill();      // ends the motion without running callbacks
  bool IsPlaying() const;
  float duration() const { return static_cast<float>(duration_); }  // seconds of one loop
  static void KillAll();
  static size_t Count();

  Action<> OnStarted;  // called after the delay, and before the motion reads its start value
  Action<> OnComplete;
  Action<> OnLoopComplete;  // called after each loop; when playing backwards, called only once, at the motion's start
  Action<> OnRewound;       // called when the motion has played backwards to its start, and by Rewind
  void AlsoOnComplete(Action<> action);  // adds a callback that runs after the current OnComplete

 protected:
  Motion(Ref<Object> owner, float duration) : owner_(owner), duration_(std::max(duration, 0.f)) {}
  virtual void Begin() {}                    // called once, before the first Apply
  virtual void Apply(float /*progress*/) {}  // 0: sets the start value, 1: the end value

 private:
  template <class Value, class Get, class Set>
  class ValueMotion;
  template <class Value, class Get, class Set>
  static Motion& Make(Ref<Object> owner, float duration, const Value& end, Get get, Set set) {
    return Add(new ValueMotion<Value, Get, Set>(owner, duration, end, std::move(get), std::move(set)));
  }
  static Motion& Add(Motion* made);  // takes ownership

  friend void RunMotions();
  void Advance(float elapsed);
  void PlayForwardTo(double position);
  void PlayBackwardTo(double position);
  void ApplyAt(double time, bool forward);  // `time` counts from the start of the current loop
  void PlayPartsTo(double time, bool forward);
  double NextPartEdge(double time, bool forward) const;
  void Jump(bool to_end);
  void JumpParts(bool to_end);
  float Progress(double time, bool forward) const;
  // Avoids the product 0 * duration_, which is NaN if duration_ is infinite.
  double LoopStart() const { return loop_index_ ? loop_index_ * duration_ : 0; }
  double Length() const { return loop_count_ < 0 ? INFINITY : duration_ * loop_count_; }
  bool IsLoopReversed() const { return loop_type_ == LoopType::Yoyo && loop_index_ % 2; }
  void SetDirection(int direction);  // also removes the motion from its sequence
  bool RunCallback(const Action<>& callback);
  Motion& Insert(Motion& part, double start);
  void RemoveDetachedParts();  // removes the parts that were killed or have left the sequence

  enum class Phase : std::uint8_t { Waiting, Running, Done, Killed };
  struct Entry {
    Ref<Motion> part;
    double start, end;  // seconds from the start of the sequence; `start` includes the part's delay
    // False if the part was killed, or has left the sequence.
    bool IsPartOf(const Motion& sequence) const { return part && part->sequence_ == &sequence; }
  };

  Ref<Object> owner_;
  double position_ = 0;  // seconds since the first loop began; below 0 during the delay
  double duration_;
  int loop_index_ = 0, loop_count_ = 1;
  float delay_ = 0;
  std::int8_t direction_ = 1;  // 1 forwards, -1 backwards, 0 paused
  Phase phase_ = Phase::Waiting;
  Ease ease_ = Ease::OutQuad;
  LoopType loop_type_ = LoopType::Restart;
  bool auto_kill_ = true;
  bool has_begun_ = false;  // whether Begin was called
  // The frame in which the motion was created, or in which a function such as Play or Pause was last called. The motion
  // only advances in later frames.
  int control_frame_ = Clock::frame;
  // Counts the calls of Play, Pause, Kill and the like, to find out whether a callback has called one of them.
  std::uint16_t control_count_ = 0;
  Motion* sequence_ = nullptr;  // the sequence that plays this motion; null if there is none
  std::shared_ptr<const Curve> curve_;
  std::vector<Entry> parts_;  // sorted by start
  double parts_time_ = 0;     // time in the current loop up to which the parts have been played
  double join_start_ = 0;     // the time at which Join starts a part
};

template <class Value, class Get, class Set>
class Motion::ValueMotion final : public Motion {
 public:
  ValueMotion(Ref<Object> owner, float duration, const Value& end, Get get, Set set)
      : Motion(owner, duration), start_(end), end_(end), get_(std::move(get)), set_(std::move(set)) {}

 private:
  void Begin() override { start_ = get_(); }
  void Apply(float t) override { set_(t == 1 ? end_ : Mix(start_, end_, t)); }

  Value start_, end_;  // start_ is only a placeholder until Begin sets it
  Get get_;
  Set set_;
};

}  // namespace engine

using engine::Curve, engine::Ease, engine::LoopType, engine::Motion;
