#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"
#include "engine/motion.h"

// Animates one property of its own object each time the object is shown. Despite their names, `To` is the value at the
// start, and `From` the value at the end.
class Tween : public Component {
 public:
  float duration = 1, delay = 0;  // seconds
  int loop = 0;                   // -1: endless
  LoopType type = LoopType::Restart;
  bool AutoKill = true;
  Ref<Motion> tw;
  Ref<Rectangle> rectTransform;  // null if the object is no widget
  bool ResetToValue = true;

  virtual void SetTween() {}
  virtual void ResetTo() {}
  virtual Ref<Motion> GetTweener() { return nullptr; }
  virtual void Active() {}
  virtual void Play() {}
  virtual void DeActive() {}
  virtual void Reverse(Action<> /*action*/) {}
  virtual void Forward(Action<> /*action*/) {}

  void OnCreated() override;
  void OnShown() override;
  void OnHidden() override;
};

// Plays, replays and rewinds its member tweens together.
class TweenGroup : public Component {
 public:
  Ref<Motion> sequence;

  void Play();
  void Reverse(Action<> action);  // hides the object afterwards; the action is not used
  void Join(Motion& member);

  void OnCreated() override { Sequence(); }
  void OnShown() override;

 private:
  Motion& Sequence();
};

// Base of the tweens below: timing with a curve, and membership in a group.
class CurvedTween : public Tween {
 public:
  Curve animationCurve;
  bool isDisableReverse = false;
  Ref<TweenGroup> group;

  Ref<Motion> GetTweener() override { return tw; }

 protected:
  void Begin(Motion& motion, bool loops);  // applies the timing to the motion, which then runs
};

// Tweens that play in both directions, and can hide their object after playing backwards.
class ReversibleTween : public CurvedTween {
 public:
  void DeActive() override;
  void Reverse(Action<> action) override;
  void Forward(Action<> action) override;

 protected:
  bool Loops() const { return loop > 0 || loop == -1; }
};

class TweenImageColor : public ReversibleTween {
 public:
  Ref<Picture> image;
  Color colorTo, colorFrom;

  void SetTween() override;
  void ResetTo() override;
  void OnCreated() override;
};

class TweenRotation : public ReversibleTween {
 public:
  Vector3 To, From;

  void SetTween() override;
  void ResetTo() override { object().rotation = To; }
};

class TweenScale : public ReversibleTween {
 public:
  Vector3 To, From;

  void SetTween() override;
  void ResetTo() override { object().scale = To; }
};

// Tweens that move their object. They play backwards only if `isDisableReverse` is set, and never hide their object.
class MovingTween : public CurvedTween {
 public:
  void Reverse(Action<> action) override;

 protected:
  void SetXY(const Vector3& target);   // keeps the current z, as MoveTo does
  void MoveTo(const Vector3& target);  // starts the motion
};

class TweenPosition : public MovingTween {
 public:
  Vector3 To, From;

  void SetTween() override;
  void ResetTo() override;
};

// Moves its object to its normal position, from a start that is offset by `StartOffset`.
class TweenArrival : public CurvedTween {
 public:
  Vector3 StartOffset;

  void SetTween() override;
  void ResetTo() override;
  void OnHidden() override;

 private:
  Vector3 normal_position_;
};

// Moves its object between the positions of two other objects.
class TweenTargetMove : public MovingTween {
 public:
  Ref<SceneObject> To, From;

  void SetTween() override;
  void ResetTo() override;
};
