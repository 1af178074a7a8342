#include "battle_view/particle_movement.h"

COMPONENT(Effects::ParticleMovement, Component) {
  FIELDS(_Speed, _animationCurve, _AutoTargetPos)
  OPTIONAL(_Effect)
}

namespace Effects {

void ParticleMovement::FindEffect() {
  if (!_Effect) _Effect = object().GetInChildren<Particles>();
}

void ParticleMovement::InitAttractorMove(Ref<SceneObject> target, bool is_auto_kill, bool is_arrive_kill,
    Action<> arrival_callback, Action<> finish_callback) {
  _Target = target;
  AutoKill = is_auto_kill;
  ArriveKill = is_arrive_kill;
  ArrivalAction = std::move(arrival_callback);
  FinishAction = std::move(finish_callback);
  ValidDistanceCheck = false;
  FindEffect();
  if (!_Effect) return;
  _Effect->target = target;
  _Effect->pull = _Speed;
  _Effect->pullOverLife = _animationCurve;
  _Effect->Arrived.Remove(on_arrival_);
  on_arrival_ = {this, [this](Particle& particle) { Arrive(particle); }};
  _Effect->Arrived.Add(on_arrival_);
}

// Called in each frame, for each particle that is at the target.
void ParticleMovement::Arrive(Particle& particle) {
  ValidDistanceCheck = true;
  if (ArriveKill)
    particle.seconds_left = 0;
  else
    ++arrived_count_;
  ArrivalAction();
}

void ParticleMovement::ArriveAtOnce() {
  // Destroy frees this component only at the end of the frame, so ArrivalAction can still be called.
  object().parent()->Destroy();
  ArrivalAction();
}

void ParticleMovement::OnLateFrame() {
  const int arrived_count = std::exchange(arrived_count_, 0);  // particles that are at the target in this frame
  if (!_Target || !_Effect) return;
  const auto particle_count = std::ssize(_Effect->particles());
  ValidDistanceCheck |= particle_count > 0;
  // If ArriveKill is set, particles disappear when they arrive, and are not counted in arrived_count. In this case, all
  // particles have arrived as soon as particle_count is 0.
  const bool all_have_arrived = ValidDistanceCheck && arrived_count >= particle_count;
  if (!all_have_arrived) return;
  std::exchange(FinishAction, nullptr)();
  if (AutoKill) object().parent()->Destroy();
}

}  // namespace Effects
