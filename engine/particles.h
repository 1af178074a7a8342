#pragma once
// Particle effects, such as sparks, coins and smoke. Particles also move when the game runs without a window, since
// game code waits until the particles have reached their target.
#include "engine/graphics.h"
#include "engine/motion.h"

namespace engine {

struct Particle {
  Vector3 position;  // in world units
  Vector3 velocity;  // in world units per second
  float lifetime = 1;
  float seconds_left = 1;  // the particle is removed at 0
  float size = 1;          // width, before the scale of the emitting object is applied
  float turn = 0;          // degrees
  float spin = 0;          // degrees per second
  // Goes from 0 to 1 during the particle's lifetime.
  float relative_age() const { return lifetime > 0 ? std::clamp(1 - seconds_left / lifetime, 0.f, 1.f) : 1; }
};

// Particles that are emitted at the same moment.
struct Burst {
  float time = 0;  // seconds after the emission has begun
  int count = 0;
};

// Emits particles. Lengths and speeds are multiplied by the object's scale, unless their comment says "in world units".
class Particles : public Graphic {
 public:
  std::string sprite;
  float duration = 1;  // seconds for which particles are emitted
  bool loop = false, playWhenShown = true;
  float rate = 0;  // particles per second
  List<Burst> bursts;
  int max = 1000;  // how many particles can exist at once
  Vector2 area;    // size of the area, around the object's pivot, in which particles appear
  // Each of these lists has one value for all particles, or two values between which each particle gets a random one.
  List<float> angle{0, 360};  // direction of the flight, in degrees: 0 is to the right, 90 is up
  List<float> speed{100}, lifetime{1}, size{20}, spin{0};
  Vector2 gravity;
  // Factors by which a particle's size and colour change gradually during its lifetime. With the sizes {1, 0}, a
  // particle shrinks until it vanishes. With {0, 1, 0}, it is largest after half of its lifetime.
  List<float> sizes;
  List<Color> colors;
  bool trails = false;  // true: particles stay behind when their object moves

  Ref<SceneObject> target;   // the particles fly to this object, if there is one
  float pull = 0;            // speed towards the target, in world units per second
  Curve pullOverLife;        // factor for `pull`, by the particle's age from 0 to 1
  Event<Particle&> Arrived;  // called in each frame for each particle that is nearer to the target than Reach
  static constexpr float Reach = 0.5f;  // in world units

  Particles() { touchable = false; }

  // Play, Stop and Advance also apply to the Particles of all objects below this one; playing() and Emit() don't.
  void Play();                  // starts from the beginning, unless particles are being emitted already
  void Stop();                  // ends the emission; existing particles live on
  void Advance(float seconds);  // jumps ahead by this time; starts the emission if nothing is playing
  bool playing() const { return emitting_ || !live_.empty(); }

  void Emit(int count);
  float time() const { return time_; }           // seconds since the emission began; restarts with each loop
  List<Particle>& particles() { return live_; }  // the particles that exist now

  void OnAnimate() override;
  void OnShown() override;
  void OnHidden() override;
  void OnDraw(Painter& painter) override;

 private:
  void BeginEmission();
  void AdvanceOwn(float seconds);
  void MoveParticles(float seconds);
  void EmitDuring(float seconds);
  void PullToTarget(float seconds);

  List<Particle> live_;
  bool emitting_ = false;
  float time_ = 0;
  float unemitted_ = 0;    // the fraction of a particle that is carried over to the next step
  Vector3 last_position_;  // the object's position in the previous step, to find out how far it has moved
};

}  // namespace engine

using engine::Particle, engine::Particles;
