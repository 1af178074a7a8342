#include "engine/particles.h"

#include "engine/draw.h"
#include "engine/random.h"
#include "engine/sprites.h"

RECORD(engine::Burst, time, count)
COMPONENT(engine::Particles, engine::Graphic) {
  FIELDS(sprite, duration, loop, playWhenShown, rate, bursts, max, area, angle, speed, lifetime, size, spin, gravity)
  FIELDS(sizes, colors, trails, pull, pullOverLife)
  OPTIONAL(target)
}

namespace engine {

static constexpr float Tolerance = 1e-4f;  // allows for rounding errors in sums of frame times

static float RandomBetween(const List<float>& range) {
  return range.empty() ? 0 : Random::Range(range.front(), range.back());
}

template <class T>
static T ValueAtAge(const List<T>& values, float age, const T& fallback) {
  if (values.empty()) return fallback;
  const float position = age * static_cast<float>(values.size() - 1);
  const size_t from = static_cast<size_t>(position), to = std::min(from + 1, values.size() - 1);
  return Mix(values[from], values[to], position - static_cast<float>(from));
}

// Converts a vector, such as a velocity, from the object's coordinate system to that of the world.
static Vector3 ToWorldVector(const SceneObject& object, const Vector2& vector) {
  return WorldPoint(object, {vector.x, vector.y, 0}) - WorldPosition(object);
}

// ---- playing ----

void Particles::BeginEmission() {
  emitting_ = true;
  time_ = unemitted_ = 0;
  last_position_ = WorldPosition(object());
}

void Particles::Play() {
  object().EachInChildren<Particles>([](Particles& particles) {
    if (particles.shown() && !particles.emitting_) particles.BeginEmission();
  });
}
void Particles::Stop() {
  object().EachInChildren<Particles>([](Particles& particles) { particles.emitting_ = false; });
}
void Particles::Advance(float seconds) {
  object().EachInChildren<Particles>([&](Particles& particles) {
    if (particles.shown() && !particles.playing()) particles.BeginEmission();
    particles.AdvanceOwn(seconds);
  });
}

void Particles::OnAnimate() { AdvanceOwn(elapsed()); }
void Particles::OnShown() {
  if (playWhenShown) BeginEmission();
}
void Particles::OnHidden() {
  emitting_ = false;
  live_.clear();
}

// ---- emission and movement ----

void Particles::Emit(int count) {
  // While nothing plays, last_position_ isn't updated. Its old value would make the new particles jump.
  if (!playing()) last_position_ = WorldPosition(object());
  for (; count > 0 && std::ssize(live_) < max; --count) {
    const Vector2 start = area * Vector2{Random::Range(-0.5f, 0.5f), Random::Range(-0.5f, 0.5f)};
    const Vector3 local_velocity =
        Quaternion::FromDegrees({0, 0, RandomBetween(angle)}) * Vector3{RandomBetween(speed), 0, 0};
    Particle& particle = live_.emplace_back();
    particle.position = WorldPoint(object(), {start.x, start.y, 0});
    particle.velocity = ToWorldVector(object(), {local_velocity.x, local_velocity.y});
    particle.lifetime = particle.seconds_left = RandomBetween(lifetime);
    particle.size = RandomBetween(size);
    particle.spin = RandomBetween(spin);
  }
}

void Particles::AdvanceOwn(float seconds) {
  // A frame of more than this many seconds is simulated in several steps. In a single step, all new particles would
  // start at the same time, and would fly as a clump.
  constexpr float MaxStep = 0.05f;
  if (!playing()) return;
  for (float left = seconds; left > Tolerance; left -= MaxStep) {
    const float step = std::min(left, MaxStep);
    MoveParticles(step);
    if (emitting_) EmitDuring(step);
  }
  if (target) PullToTarget(seconds);
  std::erase_if(live_, [](const Particle& particle) { return particle.seconds_left <= Tolerance; });
  RequestRedraw();
}

void Particles::MoveParticles(float seconds) {
  const Vector3 position = WorldPosition(object());
  // The particles move along with their object, unless `trails` is set.
  const Vector3 object_movement = trails ? Vector3() : position - last_position_;
  last_position_ = position;
  const Vector3 velocity_change = ToWorldVector(object(), gravity) * seconds;
  for (Particle& particle : live_) {
    particle.seconds_left -= seconds;
    particle.turn += particle.spin * seconds;
    particle.velocity = particle.velocity + velocity_change;
    particle.position = particle.position + particle.velocity * seconds + object_movement;
  }
}

void Particles::EmitDuring(float seconds) {
  const float previous_time = time_;
  time_ += seconds;
  int burst_count = 0;
  for (const Burst& burst : bursts)
    if (burst.time >= previous_time - Tolerance && burst.time < time_ - Tolerance) burst_count += burst.count;
  unemitted_ += rate * (std::min(time_, duration) - previous_time);
  const float whole_particles = std::floor(unemitted_ + Tolerance);
  unemitted_ -= whole_particles;
  Emit(burst_count + static_cast<int>(whole_particles));
  if (time_ < duration - Tolerance) return;
  emitting_ = loop;
  time_ = loop ? 0 : duration;
}

void Particles::PullToTarget(float seconds) {
  const Vector3 goal = WorldPosition(*target);
  for (size_t i = 0; i < live_.size(); ++i) {
    Particle particle = live_[i];  // a copy, since Arrived may change the list
    if (particle.seconds_left <= Tolerance) continue;
    const float distance = Distance(particle.position, goal);
    if (distance <= Reach) Arrived(particle);
    if (i >= live_.size()) return;  // Arrived has removed the remaining particles
    const float step = pull * seconds * (pullOverLife.keys.empty() ? 1 : pullOverLife.At(particle.relative_age()));
    particle.position = step < distance ? particle.position + (goal - particle.position) * (step / distance) : goal;
    live_[i] = particle;
  }
}

// ---- drawing ----

void Particles::OnDraw(Painter& painter) {
  if (live_.empty()) return;
  const Vector2 sprite_size = Sprites::SizeOf(sprite);
  // Without a sprite, particles are squares.
  const Vector2 picture_size = sprite_size.x > 0 ? sprite_size : Vector2{1, 1};
  const float widest =
      std::ranges::max(live_, {}, &Particle::size).size * (sizes.empty() ? 1 : std::ranges::max(sizes));
  SDL_Texture* texture = sprite_size.x > 0 ? Sprites::Find(sprite, widest / picture_size.x * painter.scale()) : nullptr;

  // The world's origin and axes in the object's coordinate system.
  const Vector3 origin = LocalPoint(object(), {}), x = LocalPoint(object(), {1, 0, 0}) - origin,
                y = LocalPoint(object(), {0, 1, 0}) - origin, z = LocalPoint(object(), {0, 0, 1}) - origin;
  for (const Particle& particle : live_) {
    const float age = particle.relative_age();
    const float half_width = particle.size * ValueAtAge(sizes, age, 1.f) / 2;
    const float half_height = half_width * picture_size.y / picture_size.x;
    const Vector3 centre = origin + x * particle.position.x + y * particle.position.y + z * particle.position.z;
    const Quaternion rotation = Quaternion::FromDegrees({0, 0, particle.turn});
    std::array<Corner, 4> corners{{{{-half_width, -half_height}, {0, 1}}, {{-half_width, half_height}, {0, 0}},
        {{half_width, half_height}, {1, 0}}, {{half_width, -half_height}, {1, 1}}}};
    for (Corner& corner : corners) {
      const Vector3 turned = rotation * Vector3{corner.position.x, corner.position.y, 0};
      corner.position = {turned.x, turned.y};
    }
    painter.Draw(corners, *color * ValueAtAge(colors, age, Color()), texture, centre);
  }
}

}  // namespace engine
