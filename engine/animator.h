#pragma once
// A state machine that plays an animation in each state.
#include "engine/animation.h"

namespace engine {

class Animator;

// Base for components that an Animator notifies when it enters or leaves a state, and in each frame in between.
class StateBehaviour {
 public:
  virtual ~StateBehaviour() = default;
  virtual void OnStateEntered(Animator&) {}
  virtual void OnStateFrame(Animator&) {}
  virtual void OnStateLeft(Animator&) {}
};

// Leads to the state `to` when all conditions in `when` hold.
struct Transition {
  std::string to;
  // Names of triggers that must be set, and of bools that must be true. With a "!" in front, the bool must be false.
  List<std::string> when;
  bool atEnd = false;  // true: the animation must also have ended
};

struct AnimatorState {
  std::string animation;  // empty: the animation with the state's own name, if there is one
  float speed = 1;
  std::string speedFrom;  // name of a float parameter, by which the speed is multiplied
  std::string behaviour;  // path of the object whose StateBehaviours are notified; "." is the animator's own object
  List<Transition> next;
};

// Plays the animation of its current state, and changes the state when a transition applies. Each time the animator is
// shown, it begins in the state that is listed first. The fields are set by the object's template, or by an asset that
// several animators share. For example:
//   {"triggers": ["OPEN"], "states": {"Closed": {"next": [{"to": "Open", "when": ["OPEN"]}]},
//                                     "Open": {"next": [{"to": "Closed", "atEnd": true}]}},
//    "animations": {"Closed": {}, "Open": {…}}}
class Animator : public Component {
 public:
  struct Parameter {
    enum class Kind { Trigger, Bool, Float };
    std::string name;
    Kind kind;
    float value = 0;  // triggers and bools: 0 or 1
  };

  std::string asset;                          // path of an asset with the fields below; empty if the template has them
  List<std::string> triggers, bools, floats;  // names of the parameters; a float is 1 until it is set
  StringMap<AnimatorState> states;
  List<Transition> fromAny;         // possible in every state; checked before the state's own transitions
  StringMap<Animation> animations;  // this animator's own copies, so code may change their events

  // The functions for parameters ignore unknown names, since some units' animators lack parameters that the game sets.

  // The trigger stays set until a transition uses it, ResetTrigger is called, or the animator is hidden.
  void SetTrigger(std::string_view name);
  void ResetTrigger(std::string_view name);
  void SetBool(std::string_view name, bool value);
  bool GetBool(std::string_view name);
  void SetFloat(std::string_view name, float value);
  const List<Parameter>& parameters();

  void Play(std::string_view state, float start_time = 0);  // enters the state at once; throws if it doesn't exist
  const std::string& state() const { return state_; }  // empty while the animator is hidden, and until its first frame

  void OnCreated() override;
  void OnAnimate() override;
  void OnHidden() override;

 private:
  void LoadOnce();
  Parameter* FindParameter(std::string_view name, Parameter::Kind kind);
  bool Holds(const std::string& condition);
  bool Applies(const Transition& transition, bool has_ended);
  const Transition* TakeTransition(bool has_ended);
  void NotifyBehaviours(void (StateBehaviour::*callback)(Animator&));
  void CallOperation(const AnimationEvent& event);

  bool loaded_ = false;
  List<Parameter> parameters_;
  std::string state_;
  int state_change_count_ = 0;  // number of state changes; shows whether a callback has changed the state
  AnimationPlayer player_;
};

}  // namespace engine

using engine::Animator;
