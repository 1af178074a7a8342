#pragma once
#include "battle_view/character_effect_data.h"
#include "engine/engine.h"
#include "engine/particles.h"

namespace Effects {

// Draws the particles of an effect to a target, and tells when they arrive.
class ParticleMovement : public Component {
 public:
  Ref<Particles> _Effect;  // none: its object's own, or the first below
  float _Speed = 5;        // of the world's units a second
  Curve _animationCurve;   // a factor over each particle's life
  CharacterEffectData::PARTICLE_TARGET_POS _AutoTargetPos{};
  Ref<SceneObject> _Target;
  Action<> ArrivalAction;           // in each frame, for each particle that is there
  Action<> FinishAction;            // once, when all of them are
  bool AutoKill = false;            // then the effect ends: the parent of this object
  bool ArriveKill = false;          // particles end where they arrive
  bool ValidDistanceCheck = false;  // there were particles since the start

  void InitAttractorMove(
      Ref<SceneObject> inTarget, bool IsAutoKill, bool IsArriveKill, Action<> ArrivalCallback, Action<> FinishCallback);

  void ArriveAtOnce();  // with all that is still on its way

  void OnStart() override { FindEffect(); }
  void OnLateFrame() override;

 private:
  void FindEffect();
  void Arrive(Particle& particle);

  Action<Particle&> arrive_;
  int resting_ = 0;  // particles that were at the target in this frame and live on
};

}  // namespace Effects
