#pragma once
// A state machine for figures and screens, which plays an animation in each state.
#include "engine/animation.h"

namespace engine {

class Animator;

// Base for components that are notified of a state. The state names their object in `behaviour`.
class StateBehaviour {
 public:
  virtual ~StateBehaviour() = default;
  virtual void OnStateEntered(Animator&) {}
  virtual void OnStateFrame(Animator&) {}  // in each frame after the one in which it was entered
  virtual void OnStateLeft(Animator&) {}
};

// Leads to another state when all conditions in `when` hold. Each names a trigger that must be set, or a bool that must
// be on; "!OnSkill" is a bool that must be off.
struct Transition {
  std::string to;
  List<std::string> when;
  bool atEnd = false;  // only when the animation is at its end
};

struct AnimatorState {
  std::string animation;  // empty: the animation with the state's own name
  float speed = 1;
  std::string speedFrom;  // a float parameter that multiplies the speed
  std::string behaviour;  // path of the object whose StateBehaviours are notified; "." is the animator's own
  List<Transition> next;
};

// States and animations are described in the template, or in an asset that several animators share. Each time it is
// shown, it begins in the first state. Animation events call operations of its object, or of the nearest parent with
// such an operation.
//   {"triggers": ["OPEN"], "states": {"Closed": {"next": [{"to": "Open", "when": ["OPEN"]}]},
//                                     "Open": {"next": [{"to": "Closed", "atEnd": true}]}},
//    "animations": {"Closed": {}, "Open": {…}}}
class Animator : public Component {
 public:
  struct Parameter {
    enum class Kind { Trigger, Bool, Float };
    std::string name;
    Kind kind;
    float value = 0;
  };

  std::string asset;
  List<std::string> triggers, bools, floats;  // floats begin at 1
  StringMap<AnimatorState> states;
  List<Transition> fromAny;         // checked before the transitions of the current state
  StringMap<Animation> animations;  // each animator has a copy, so code may change their events

  // Unknown names are ignored, since not every figure has all states.
  void SetTrigger(std::string_view name);
  void ResetTrigger(std::string_view name);  // transitions also reset the triggers that they use
  void SetBool(std::string_view name, bool on);
  bool GetBool(std::string_view name);
  void SetFloat(std::string_view name, float value);
  const List<Parameter>& parameters();

  void Play(std::string_view state, float seconds = 0);  // enters the state at once, `seconds` into its animation
  const std::string& state() const { return state_; }    // empty before its first frame

  void OnCreated() override;
  void OnAnimate() override;
  void OnHidden() override;

 private:
  void Load();
  Parameter* Find(std::string_view name, Parameter::Kind kind);
  const Transition* TakeTransition(bool ended);
  void NotifyBehaviours(void (StateBehaviour::*call)(Animator&));
  void Call(const AnimationEvent& event);

  bool loaded_ = false;
  List<Parameter> parameters_;
  std::string state_;
  int state_changes_ = 0;  // counts state changes, to notice those that a callback made
  AnimationPlayer player_;
};

}  // namespace engine

using engine::Animator;
