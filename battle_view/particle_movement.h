#pragma once
#include "battle_view/character_effect_data.h"
#include "engine/engine.h"
#include "engine/particles.h"

namespace Effects {

// Pulls the particles of an effect to a target, and calls back when they arrive.
class ParticleMovement : public Component {
 public:
  Ref<Particles> _Effect;  // if the template sets none, the first Particles in this object or its children
  float _Speed = 5;        // world units per second
  Curve _animationCurve;   // factor for the speed, over each particle's life
  // The place on the effect's unit to which EffectUnit sends the particles.
  CharacterEffectData::PARTICLE_TARGET_POS _AutoTargetPos{};
  Ref<SceneObject> _Target;
  Action<> ArrivalAction;           // called in each frame, for each particle that is at the target
  Action<> FinishAction;            // called once, when all particles are at the target
  bool AutoKill = false;            // after FinishAction, destroys the effect, which is this object's parent
  bool ArriveKill = false;          // particles disappear when they reach the target
  bool ValidDistanceCheck = false;  // there have been particles since InitAttractorMove

  void InitAttractorMove(
      Ref<SceneObject> inTarget, bool IsAutoKill, bool IsArriveKill, Action<> ArrivalCallback, Action<> FinishCallback);

  void ArriveAtOnce();  // destroys the effect, and calls ArrivalAction once

  void OnStart() override { FindEffect(); }
  void OnLateFrame() override;

 private:
  void FindEffect();
  void Arrive(Particle& particle);

  Action<Particle&> on_arrival_;
  int arrived_count_ = 0;  // particles at the target in this frame, without those that disappear there
};

}  // namespace Effects
