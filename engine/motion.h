#pragma once
// Values that change over time.
#include "engine/space.h"

namespace engine {

struct CurveKey { float time = 0, value = 0, in = 0, out = 0; };  // with the slopes before and after it

// Smooth between its keys; straight lines where the slopes are left out. Without keys there is no curve.
struct Curve {
  List<CurveKey> keys;
  bool smooth = false;  // whether the keys' slopes count
  float At(float time) const;
};

enum class Ease { OutQuad, Linear, InQuad, InOutQuad, OutBack, InBack, OutCubic, InCubic, InOutSine };
enum class LoopType { Restart, Yoyo, Incremental };

template <class T> T Mix(const T& from, const T& to, float t) { return from + (to - from) * t; }

// Plays forwards, backwards and again, until it is killed or its owner is destroyed. Kept by the engine; a Ref to
// one that has ended is empty. Follows game time. Without an ease it has the default one, OutQuad.
class Motion : public Object {
 public:
  // Moves a member of an object; the motion ends with that object.
  template <class T, class C, class Value>
  static Motion& To(T& object, Value C::*member, std::type_identity_t<Value> end, float duration) {
    return Make(&object, duration, [&object, member, end = Plain(end), start = std::optional<Plain_t<Value>>()](float t) mutable {
      if (!start) start = Plain(object.*member);  // where it stands when it begins, after the delay
      object.*member = Mix(*start, end, t);
    });
  }
  static Motion& To(SceneObject& object, Vector3 (*get)(const SceneObject&), void (*set)(SceneObject&, const Vector3&),
                    const Vector3& end, float duration);
  static Motion& X(SceneObject& object, float end, float duration);  // one coordinate of its position, the others free
  static Motion& Y(SceneObject& object, float end, float duration);
  static Motion& Run(Ref<Object> owner, float duration, std::function<void(float)> apply);  // from 0 to 1
  static Motion& Sequence(Ref<Object> owner);
  static Motion& Shake(SceneObject& object, float duration, float strength, int vibrato = 10, float randomness = 90);

  Motion& Delay(float seconds);
  Motion& Eased(Ease ease);
  Motion& Eased(const Curve& curve);  // an empty one changes nothing
  Motion& AutoKill(bool kill);
  Motion& Loops(int loops, LoopType type = LoopType::Restart);  // -1: endless

  // Of a sequence: after all there is, beside the last one, before all there is.
  Motion& Append(Motion& part);
  Motion& Append(float seconds);
  Motion& Append(Action<> action);
  Motion& Join(Motion& part);
  Motion& Prepend(float seconds);

  void Play();
  void Pause();
  void PlayBackwards();  // from where it is
  void Restart();        // delay included
  void Rewind();
  void Complete();       // jumps to the end and runs the callbacks that are left
  void Kill();           // runs none
  bool IsPlaying() const;
  float duration() const;
  static void KillAll();
  static size_t Count();

  Action<> OnStarted;       // when it begins, after the delay
  Action<> OnComplete;
  Action<> OnStepComplete;  // at the end of each loop, and back at the start
  Action<> OnRewound;       // back at the start, where it pauses

 private:
  template <class T> static T Plain(const Drawn<T>& value) { return *value; }
  template <class T> static T Plain(const T& value) { return value; }
  template <class T> using Plain_t = decltype(Plain(std::declval<T>()));
  static Motion& Make(Ref<Object> owner, float duration, std::function<void(float)> apply);
};

}  // namespace engine

using engine::Curve, engine::Ease, engine::LoopType, engine::Motion;
