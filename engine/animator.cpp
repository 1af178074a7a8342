#include "engine/animator.h"

#include <algorithm>

#include <fmt/format.h>

RECORD(engine::Transition, to, when, atEnd)
RECORD(engine::AnimatorState, animation, speed, speedFrom, behaviour, next)
COMPONENT(engine::Animator, Component) { FIELDS(asset, triggers, bools, floats, states, fromAny, animations) }

namespace engine {

using Kind = Animator::Parameter::Kind;

static std::string_view WithoutNegation(std::string_view condition) {
  return condition.starts_with('!') ? condition.substr(1) : condition;
}

void Animator::LoadOnce() {
  if (std::exchange(loaded_, true)) return;
  if (!asset.empty()) ReadFieldsFromAnimationAsset(*this, asset);
  for (const std::string& name : triggers) parameters_.push_back({name, Kind::Trigger});
  for (const std::string& name : bools) parameters_.push_back({name, Kind::Bool});
  for (const std::string& name : floats) parameters_.push_back({name, Kind::Float, 1});

  const auto check_transitions = [this](const List<Transition>& transitions) {
    for (const Transition& transition : transitions) {
      if (!states.Find(transition.to))
        throw std::runtime_error(fmt::format("{} has no state {}", object().name, transition.to));
      for (const std::string& name : transition.when)
        if (!FindParameter(name, Kind::Trigger) && !FindParameter(WithoutNegation(name), Kind::Bool))
          throw std::runtime_error(fmt::format("{} has no trigger or bool {}", object().name, name));
    }
  };
  check_transitions(fromAny);
  for (auto& [name, state] : states) {
    check_transitions(state.next);
    if (!state.animation.empty() && !animations.Find(state.animation))
      throw std::runtime_error(fmt::format("{} has no animation {}", object().name, state.animation));
    if (!state.speedFrom.empty() && !FindParameter(state.speedFrom, Kind::Float))
      throw std::runtime_error(fmt::format("{} has no float {}", object().name, state.speedFrom));
  }
}

// ---- parameters ----

Animator::Parameter* Animator::FindParameter(std::string_view name, Kind kind) {
  LoadOnce();
  for (Parameter& parameter : parameters_)
    if (parameter.kind == kind && parameter.name == name) return &parameter;
  return nullptr;
}

void Animator::SetTrigger(std::string_view name) {
  if (Parameter* found = FindParameter(name, Kind::Trigger)) found->value = 1;
}
void Animator::ResetTrigger(std::string_view name) {
  if (Parameter* found = FindParameter(name, Kind::Trigger)) found->value = 0;
}
void Animator::SetBool(std::string_view name, bool value) {
  if (Parameter* found = FindParameter(name, Kind::Bool)) found->value = value;
}
bool Animator::GetBool(std::string_view name) {
  const Parameter* found = FindParameter(name, Kind::Bool);
  return found && found->value != 0;
}
void Animator::SetFloat(std::string_view name, float value) {
  if (Parameter* found = FindParameter(name, Kind::Float)) found->value = value;
}
const List<Animator::Parameter>& Animator::parameters() {
  LoadOnce();
  return parameters_;
}

// ---- states ----

bool Animator::Holds(const std::string& condition) {
  if (const Parameter* trigger = FindParameter(condition, Kind::Trigger)) return trigger->value != 0;
  const bool expected = !condition.starts_with('!');
  return GetBool(WithoutNegation(condition)) == expected;
}

bool Animator::Applies(const Transition& transition, bool has_ended) {
  const auto is_trigger = [&](const std::string& condition) { return FindParameter(condition, Kind::Trigger); };
  // A transition without a trigger must not lead to the current state: its conditions would still hold afterwards, and
  // would restart the state in each frame.
  if (transition.to == state_ && std::ranges::none_of(transition.when, is_trigger)) return false;
  if (transition.atEnd && !has_ended) return false;
  return std::ranges::all_of(transition.when, [&](const std::string& condition) { return Holds(condition); });
}

// Returns the first transition that applies, and resets its triggers. Returns null if there is none.
const Transition* Animator::TakeTransition(bool has_ended) {
  for (const List<Transition>* transitions : {&fromAny, &states.Find(state_)->next})
    for (const Transition& transition : *transitions)
      if (Applies(transition, has_ended)) {
        for (const std::string& name : transition.when) ResetTrigger(name);
        return &transition;
      }
  return nullptr;
}

void Animator::Play(std::string_view name, float start_time) {
  LoadOnce();
  AnimatorState* state = states.Find(name);
  if (!state) throw std::runtime_error(fmt::format("{} has no state {}", object().name, name));
  const int state_change_count = ++state_change_count_;
  NotifyBehaviours(&StateBehaviour::OnStateLeft);
  if (state_change_count != state_change_count_) return;
  state_ = name;
  static const Animation empty_animation;
  const Animation* animation = animations.Find(state->animation.empty() ? state_ : state->animation);
  player_.Play(object(), animation ? *animation : empty_animation, animation && animation->loop, start_time);
  if (state_change_count == state_change_count_) NotifyBehaviours(&StateBehaviour::OnStateEntered);
}

void Animator::NotifyBehaviours(void (StateBehaviour::*callback)(Animator&)) {
  const AnimatorState* state = states.Find(state_);
  if (!state || state->behaviour.empty()) return;
  const SceneObject* listener = state->behaviour == "." ? &object() : object().Find(state->behaviour).get();
  if (!listener) {
    Report(fmt::format("{} has no {}", object().name, state->behaviour));
    return;
  }
  for (size_t i = 0; i < listener->components().size(); ++i)
    if (auto* behaviour = dynamic_cast<StateBehaviour*>(listener->components()[i].get()))
      Guarded([&] { (behaviour->*callback)(*this); });
}

void Animator::CallOperation(const AnimationEvent& event) {
  Guarded([&] {
    const bool has_no_argument = !event.number && event.value == 0 && event.text.empty();
    if (!object().Call(event.name, {event.number, event.value, event.text, nullptr, has_no_argument}))
      throw std::runtime_error(fmt::format("{} has no operation {} for its animation", object().name, event.name));
  });
}

void Animator::OnCreated() { LoadOnce(); }

void Animator::OnAnimate() {
  if (states.empty()) return;
  if (state_.empty())
    Play(states.front().first);
  else
    NotifyBehaviours(&StateBehaviour::OnStateFrame);
  if (state_.empty()) return;  // a callback has hidden the animator, so OnHidden has cleared the state
  const int state_change_count = state_change_count_;
  const AnimatorState& state = *states.Find(state_);
  const Parameter* speed_factor = FindParameter(state.speedFrom, Kind::Float);
  const float seconds = elapsed() * std::max(state.speed * (speed_factor ? speed_factor->value : 1), 0.f);
  const bool ended = player_.Advance(seconds, [this](const AnimationEvent& event) { CallOperation(event); });
  if (state_change_count != state_change_count_) return;
  if (const Transition* next = TakeTransition(ended)) Play(next->to);
}

// The parameters are reset here and not in OnShown, so that code can set them while the animator is hidden.
void Animator::OnHidden() {
  ++state_change_count_;
  state_.clear();
  player_.Stop();
  for (Parameter& parameter : parameters_) parameter.value = parameter.kind == Kind::Float ? 1 : 0;
}

}  // namespace engine
