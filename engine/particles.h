#pragma once
// Swarms of small pictures: sparks, coins, smoke. They live the same when nobody draws them.
#include "engine/graphics.h"
#include "engine/motion.h"

namespace engine {

struct Particle {
  Vector3 position, velocity;    // in the world, a second
  float lifetime = 1, left = 1;  // seconds: all it was given, and what remains; without any it is gone
  float size = 1, turn = 0, spin = 0;
  float age() const { return lifetime > 0 ? std::clamp(1 - left / lifetime, 0.f, 1.f) : 1; }  // 0 ... 1
};

struct Burst {
  float time = 0;
  int count = 0;
};

// Lengths are in the object's own units. Of two numbers each particle takes one between them; lists over its life are
// spread over it evenly.
class Particles : public Graphic {
 public:
  std::string sprite;
  float duration = 1;  // seconds in which it emits
  bool loop = false, playWhenShown = true;
  float rate = 0;  // particles a second
  List<Burst> bursts;
  int max = 1000;                                                         // that live at once
  Vector2 area;                                                           // in which they begin
  List<float> angle{0, 360}, speed{100}, lifetime{1}, size{20}, spin{0};  // 0 degrees is to the right
  Vector2 gravity;
  List<float> sizes;    // factors over its life
  List<Color> colors;   // the same
  bool trails = false;  // they stay where they are when their object moves on

  // Where they fly to, if anywhere. Each that is near is told in each frame.
  static constexpr float Reach = 0.5f;  // of the world's units
  Ref<SceneObject> target;
  float pull = 0;      // of the world's units a second
  Curve pullOverLife;  // a factor
  Event<Particle&> Arrived;

  Particles() { touchable = false; }

  // With all particles of the objects below.
  void Play();  // from the start, unless it emits already
  void Stop();  // emits no more
  void Advance(float seconds);
  bool playing() const { return emitting_ || !live_.empty(); }  // its own, as everything from here on

  void Emit(int count);
  float time() const { return time_; }  // since it began, or began again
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
  float due_ = 0;  // what the rate has earned, particles and parts of one
  Vector3 place_;  // of the object, when they were last moved
};

}  // namespace engine

using engine::Particle, engine::Particles;
