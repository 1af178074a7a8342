#pragma once
#include "battle_view/character_effect_data.h"
#include "engine/engine.h"
#include "engine/particles.h"

namespace Effects {

// Pulls the particles of an effect to a target, and calls back when they arrive.
class ParticleMovement : public Component {
 public:
  Ref<Particles> _Effect;  // the particles to move; by default, the first Particles in this object or its children
  float _Speed = 5;        // world units per second
  Curve _animationCurve;   // factor for the speed, by the particle's age from 0 to 1
  // If this is not None, EffectUnit sets _Target to this place on the unit to which the effect belongs.
  CharacterEffectData::PARTICLE_TARGET_POS _AutoTargetPos{};
  Ref<SceneObject> _Target;
  Action<> ArrivalAction;           // called in each frame, for each particle that is at the target
  Action<> FinishAction;            // called once, when all particles are at the target
  bool AutoKill = false;            // whether the effect (this object's parent) is destroyed after FinishAction
  bool ArriveKill = false;          // whether particles disappear when they reach the target
  bool ValidDistanceCheck = false;  // whether the first particle has appeared; before that, the effect can't finish

  void InitAttractorMove(Ref<SceneObject> target, bool is_auto_kill, bool is_arrive_kill, Action<> arrival_callback,
      Action<> finish_callback);

  void ArriveAtOnce();  // skips the flight: destroys the effect (this object's parent), and calls ArrivalAction

  void OnStart() override { FindEffect(); }
  void OnLateFrame() override;

 private:
  void FindEffect();
  void Arrive(Particle& particle);

  Action<Particle&> on_arrival_;
  // The number of particles that are at the target in this frame. Always 0 with ArriveKill, because particles then
  // disappear when they arrive.
  int arrived_count_ = 0;
};

}  // namespace Effects
