#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"
#include "engine/motion.h"

// Base of components that animate one property of their object each time the object is shown.
// Despite their names, the fields `To` and `colorTo` of derived classes are the values at the start of the animation,
// and `From` and `colorFrom` those at the end.
class Tween : public Component {
 public:
  float duration = 1, delay = 0;  // seconds
  int loop = 0;                   // how often the animation plays; 0 or 1: once; -1: endlessly
  LoopType type = LoopType::Restart;
  bool AutoKill = true;  // whether the animation is freed when it ends; if not, it can be played again or backwards
  Ref<Motion> tw;
  Ref<Rectangle> rectTransform;  // null if the object is no widget
  bool ResetToValue = true;      // whether OnShown calls ResetTo

  virtual void SetTween() {}  // starts the animation
  virtual void ResetTo() {}   // sets the property to the value with which the animation starts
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

// Plays and rewinds several tweens together. These tweens refer to the group with their field `group`.
class TweenGroup : public Component {
 public:
  Ref<Motion> sequence;

  void Play();
  void Reverse(Action<> action);  // plays backwards, and then hides the object; `action` is not used
  void Join(Motion& member);      // adds the motion of a tween

  void OnCreated() override { GetOrCreateSequence(); }
  void OnShown() override;

 private:
  Motion& GetOrCreateSequence();
};

// Base of all tweens below. It adds an easing curve, and the group to which the tween belongs.
class CurvedTween : public Tween {
 public:
  Curve animationCurve;
  // Despite its name, `true` allows playing backwards. If it is false, ReversibleTween::DeActive hides the object at
  // once, and MovingTween::Reverse does nothing.
  bool isDisableReverse = false;
  Ref<TweenGroup> group;

  Ref<Motion> GetTweener() override { return tw; }

 protected:
  // Stores the motion in `tw`, and applies this tween's settings to it. `loop` and `type` are only applied if
  // `uses_loop` is true.
  void SetUpMotion(Motion& motion, bool uses_loop);
};

// Base of tweens that change the colour, rotation or scale of their object. DeActive hides the object. If
// `isDisableReverse` is true, DeActive first plays the animation backwards.
class ReversibleTween : public CurvedTween {
 public:
  void DeActive() override;
  void Reverse(Action<> action) override;
  void Forward(Action<> action) override;

 protected:
  bool UsesLoop() const { return loop > 0 || loop == -1; }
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

// Base of TweenPosition and TweenTargetMove. They play backwards only if `isDisableReverse` is true, and never hide
// their object.
class MovingTween : public CurvedTween {
 public:
  void Reverse(Action<> action) override;

 protected:
  // Both functions keep the object's current z.
  void SetXY(const Vector3& target);
  void StartMovingTo(const Vector3& target);
};

class TweenPosition : public MovingTween {
 public:
  Vector3 To, From;

  void SetTween() override;
  void ResetTo() override;
};

// Moves its object once, whatever `loop` is: from the normal position plus `StartOffset` to the normal position.
class TweenArrival : public CurvedTween {
 public:
  Vector3 StartOffset;

  void SetTween() override;
  void ResetTo() override;
  void OnHidden() override;

 private:
  Vector3 normal_position_;
};

// Moves its object from the position of `To` to the position of `From`, despite these names.
class TweenTargetMove : public MovingTween {
 public:
  Ref<SceneObject> To, From;

  void SetTween() override;
  void ResetTo() override;
};
