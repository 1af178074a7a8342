#pragma once
// Figures and screens that pass from one state to the next, each with its animation.
#include "engine/animation.h"

namespace engine {

class Animator;

// A component that a state names hears of it.
class StateBehaviour {
 public:
  virtual ~StateBehaviour() = default;
  virtual void OnStateEntered(Animator&) {}
  virtual void OnStateFrame(Animator&) {}  // in each frame after the one in which it was entered
  virtual void OnStateLeft(Animator&) {}
};

// Leads to another state when all that it names is so: triggers that are set, bools that are on, or off as "!OnSkill".
struct Transition {
  std::string to;
  List<std::string> when;
  bool atEnd = false;  // only when the animation is at its end
};

struct AnimatorState {
  std::string animation;  // none: the one with the state's own name
  float speed = 1;
  std::string speedFrom;  // a float parameter that multiplies the speed
  std::string behaviour;  // path of the object whose components hear of the state; "." is its own
  List<Transition> next;
};

// What it is made of stands in its template, or in an asset that several share. It begins with its first state, and
// does so again each time it is shown. Events of animations call operations of its object, or of one above.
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
  List<std::string> triggers, bools, floats;  // a float begins at 1
  Members<AnimatorState> states;
  List<Transition> fromAny;       // these come first
  Members<Animation> animations;  // its own copies: their events may be changed

  // Names that it does not have are ignored, since not every figure can do everything.
  void SetTrigger(std::string_view name);
  void ResetTrigger(std::string_view name);  // until a transition has used it
  void SetBool(std::string_view name, bool on);
  bool GetBool(std::string_view name);
  void SetFloat(std::string_view name, float value);
  const List<Parameter>& parameters();

  void Play(std::string_view state, float seconds = 0);  // at once, from so far into its animation
  const std::string& state() const { return state_; }    // empty before its first frame

  void OnCreated() override;
  void OnAnimate() override;
  void OnHidden() override;

 private:
  void Load();
  Parameter* Find(std::string_view name, Parameter::Kind kind);
  const Transition* Next(bool ended);
  void Tell(void (StateBehaviour::*call)(Animator&));
  void Call(const AnimationEvent& event);

  bool loaded_ = false;
  List<Parameter> parameters_;
  std::string state_;
  int entries_ = 0;  // of states, which callbacks may cause
  AnimationPlayer player_;
};

}  // namespace engine

using engine::Animator;
