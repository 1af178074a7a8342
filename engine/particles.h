#pragma once
// Particle effects: sparks, coins, smoke. They behave the same when nothing is drawn.
#include "engine/graphics.h"
#include "engine/motion.h"

namespace engine {

struct Particle {
  Vector3 position, velocity;    // in world units, and world units per second
  float lifetime = 1, left = 1;  // seconds in total, and seconds left; it is removed at 0
  float size = 1, turn = 0, spin = 0;
  float age() const { return lifetime > 0 ? std::clamp(1 - left / lifetime, 0.f, 1.f) : 1; }  // 0 ... 1
};

struct Burst {
  float time = 0;
  int count = 0;
};

// Lengths are in the object's units. From a list of two numbers, each particle takes a random one between them. Lists
// "over its life" are spread evenly over the particle's lifetime.
class Particles : public Graphic {
 public:
  std::string sprite;
  float duration = 1;  // seconds for which it emits
  bool loop = false, playWhenShown = true;
  float rate = 0;  // particles per second
  List<Burst> bursts;
  int max = 1000;                                                         // most particles that exist at once
  Vector2 area;                                                           // in which they appear
  List<float> angle{0, 360}, speed{100}, lifetime{1}, size{20}, spin{0};  // 0 degrees is to the right
  Vector2 gravity;
  List<float> sizes;    // factors over its life
  List<Color> colors;   // colours over its life
  bool trails = false;  // particles stay behind when their object moves

  // The particles fly to this object, if there is one. In each frame, Arrived is called for those within Reach of it.
  static constexpr float Reach = 0.5f;  // units of the world
  Ref<SceneObject> target;
  float pull = 0;      // units of the world per second
  Curve pullOverLife;  // factor for `pull`
  Event<Particle&> Arrived;

  Particles() { touchable = false; }

  // These three also apply to the Particles of all objects below.
  void Play();  // starts from the beginning, unless it is emitting already
  void Stop();  // stops emitting; existing particles live on
  void Advance(float seconds);
  bool playing() const { return emitting_ || !live_.empty(); }  // only its own particles, as in all functions below

  void Emit(int count);
  float time() const { return time_; }  // seconds since it began to emit; restarts with each loop
  List<Particle>& live() { return live_; }

  void OnAnimate() override;
  void OnShown() override;
  void OnHidden() override;
  void OnDraw(Painter& painter) override;

 private:
  void Begin();
  void Step(float seconds);
  void Move(float seconds);
  void Pull(float seconds);

  List<Particle> live_;
  bool emitting_ = false;
  float time_ = 0;
  float due_ = 0;          // particles that `rate` has yet to emit, with fractions
  Vector3 last_position_;  // the object's position when the particles last moved
};

}  // namespace engine

using engine::Particle, engine::Particles;
