#pragma once
// Values that change over time.
#include "engine/space.h"

namespace engine {

struct CurveKey {
  float time = 0, value = 0;
  float in = 0, out = 0;  // the slopes before and after it
};

// Straight lines between its keys, or smooth ones that follow the keys' slopes. Without keys there is no curve.
struct Curve {
  List<CurveKey> keys;
  bool smooth = false;
  float At(float time) const;
};

enum class Ease { OutQuad, Linear, InQuad, InOutQuad, OutBack, InBack, OutCubic, InCubic, InOutSine };
enum class LoopType { Restart, Yoyo, Incremental };  // Incremental goes on from where the last loop ended

float Eased(Ease ease, float t);  // t goes from 0 to 1

template <class T>
T Mix(const T& from, const T& to, float t) {
  return from + (to - from) * t;
}

class Label;

// Plays forwards, backwards and again, until it is killed or its owner is destroyed. Kept by the engine; a Ref to
// one that has ended is empty. Follows game time. Without an ease it has the default one, OutQuad.
//   Motion::To(*label, &Label::color, white, 0.3f).Delay(1).OnComplete = {this, [this] { Next(); }};
class Motion : public Object {
  template <class V>
  struct PlainOf {
    using Type = V;
  };
  template <class V>
  struct PlainOf<Drawn<V>> {
    using Type = V;
  };
  template <class V>
  using Plain = typename PlainOf<V>::Type;

 public:
  // Moves a member of an object from where it stands when the motion begins. The motion ends with that object.
  template <class T, class C, class V>
  static Motion& To(T& object, V C::* member, const std::type_identity_t<Plain<V>>& end, float duration) {
    return Make<Plain<V>>(&object, duration, end, [&object, member]() -> Plain<V> { return object.*member; },
        [&object, member](const Plain<V>& value) { object.*member = value; });
  }
  // Only a part of the member, such as one coordinate or a colour's alpha; the others stay free.
  template <class T, class C, class V, class Part>
  static Motion& To(T& object, V C::* member, Part Plain<V>::* part, std::type_identity_t<Part> end, float duration) {
    return Make<Part>(&object, duration, end, [&object, member, part] {
      return static_cast<const Plain<V>&>(object.*member).*part;
    }, [&object, member, part](Part value) {
      Plain<V> whole = object.*member;
      whole.*part = value;
      object.*member = whole;
    });
  }
  // What functions read and set: To(object, WorldPosition, SetWorldPosition, …), To(bar, &Scrollbar::value, …)
  template <class T, class Get, class Set, class V = std::remove_cvref_t<std::invoke_result_t<Get, T&>>>
  requires std::invocable<Set, T&, const V&>
  static Motion& To(T& object, Get get, Set set, const std::type_identity_t<V>& end, float duration) {
    return Make<V>(&object, duration, end, [&object, get]() -> V { return std::invoke(get, object); },
        [&object, set](const V& value) { std::invoke(set, object, value); });
  }
  // Moves by an offset from where the member stands now, whatever happens to it before the motion begins.
  template <class T, class C, class V>
  static Motion& By(T& object, V C::* member, const std::type_identity_t<Plain<V>>& offset, float duration) {
    return To(object, member, static_cast<const Plain<V>&>(object.*member) + offset, duration);
  }
  static Motion& X(SceneObject& object, float end, float duration) {
    return To(object, &SceneObject::position, &Vector3::x, end, duration);
  }
  static Motion& Y(SceneObject& object, float end, float duration) {
    return To(object, &SceneObject::position, &Vector3::y, end, duration);
  }
  // Calls `apply` with what goes from 0 to 1.
  template <class Apply>
  static Motion& Run(Ref<Object> owner, float duration, Apply apply) {
    return Make<float>(owner, duration, 1, [] { return 0.f; }, std::move(apply));
  }
  // Shakes the object's position, ever less, `vibrato` times a second. The randomness is in degrees.
  static Motion& Shake(SceneObject& object, float duration, float strength, int vibrato = 10, float randomness = 90);
  // Writes a text letter by letter, its tags always whole. The speed counts UTF-16 units a second, tags included.
  static Motion& Type(Label& label, const std::string& text, float speed);
  static Motion& Sequence(Ref<Object> owner);

  Motion& Delay(float seconds);
  Motion& Eased(Ease ease);
  Motion& Eased(const Curve& curve);  // stretched to the motion's length; an empty one changes nothing
  Motion& AutoKill(bool kill);        // when it is complete, as it does unless told otherwise
  Motion& Loops(int loops, LoopType type = LoopType::Restart);  // below 0: endless

  // Of a sequence: after all there is, with the part that was added last, before all there is. A part is finished
  // when it is added, and plays only with its sequence; told to play on its own, it leaves.
  Motion& Append(Motion& part);
  Motion& Append(float seconds);
  Motion& Append(Action<> action);
  Motion& Join(Motion& part);
  Motion& Prepend(float seconds);

  void Play();  // from where it is, as is PlayBackwards
  void PlayBackwards();
  void Pause();
  void Restart();   // delay included
  void Rewind();    // at once, as if it had played backwards
  void Complete();  // jumps to the end and runs the callbacks that are left; an endless one plays on
  void Kill();      // runs none
  bool IsPlaying() const;
  float duration() const { return static_cast<float>(duration_); }  // of one loop
  static void KillAll();
  static size_t Count();

  Action<> OnStarted;  // when it begins, after the delay, and before it looks where its value stands
  Action<> OnComplete;
  Action<> OnStepComplete;               // at the end of each loop, and back at the start
  Action<> OnRewound;                    // back at the start, where it pauses
  void AlsoOnComplete(Action<> action);  // after what is there

 protected:
  Motion(Ref<Object> owner, float duration) : owner_(owner), duration_(std::max(duration, 0.f)) {}
  virtual void Begin() {}  // before it is first applied
  virtual void Apply(float) {}

 private:
  template <class Value, class Get, class Set>
  class Change;
  template <class Value, class Get, class Set>
  static Motion& Make(Ref<Object> owner, float duration, const Value& end, Get get, Set set) {
    return Add(new Change<Value, Get, Set>(owner, duration, end, std::move(get), std::move(set)));
  }
  static Motion& Add(Motion* made);

  friend void RunMotions();
  void Advance(float elapsed);
  void Forward(double to);
  void Backward(double to);
  void Show(double time, bool forward);
  void Jump(bool to_end);
  void JumpParts(bool to_end);
  float Progress(double time, bool forward) const;
  double LoopStart() const { return loop_ ? loop_ * duration_ : 0; }  // no loop of an endless part comes second
  double Length() const { return loops_ < 0 ? INFINITY : duration_ * loops_; }
  bool TurnsBack() const { return loop_type_ == LoopType::Yoyo && loop_ % 2; }
  void Control(int direction);
  bool Call(const Action<>& hook);
  Motion& Insert(Motion& part, double start);
  void ForgetParts();  // those that have ended or left

  enum class Phase : std::uint8_t { Waiting, Running, Done, Killed };
  struct Entry {
    Ref<Motion> part;
    double start, end;
  };

  Ref<Object> owner_;
  double position_ = 0;  // of all its loops, below 0 in the delay
  double duration_;
  int loop_ = 0, loops_ = 1;
  float delay_ = 0;
  std::int8_t direction_ = 1;  // 0: paused
  Phase phase_ = Phase::Waiting;
  Ease ease_ = Ease::OutQuad;
  LoopType loop_type_ = LoopType::Restart;
  bool auto_kill_ = true, begun_ = false;
  int told_in_ = Clock::frame;  // the frame in which it was made or told something: it moves from the next one on
  std::uint16_t orders_ = 0;    // counts what it was told, so that it notices when a callback told it something
  Motion* sequence_ = nullptr;
  std::shared_ptr<const Curve> curve_;
  std::vector<Entry> parts_;  // by their start
  double parts_time_ = 0, last_start_ = 0;
};

template <class Value, class Get, class Set>
class Motion::Change final : public Motion {
 public:
  Change(Ref<Object> owner, float duration, const Value& end, Get get, Set set)
      : Motion(owner, duration), start_(end), end_(end), get_(std::move(get)), set_(std::move(set)) {}

 private:
  void Begin() override { start_ = get_(); }
  void Apply(float t) override { set_(t == 1 ? end_ : Mix(start_, end_, t)); }

  Value start_, end_;
  Get get_;
  Set set_;
};

}  // namespace engine

using engine::Curve, engine::Ease, engine::LoopType, engine::Motion;
