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

static constexpr float Tolerance = 1e-4f;  // more than the rounding error of added frame times

static float Pick(const List<float>& between) {
  return between.empty() ? 0 : Random::Range(between.front(), between.back());
}

template <class T>
static T Over(const List<T>& life, float age, const T& without) {
  if (life.empty()) return without;
  const float at = age * static_cast<float>(life.size() - 1);
  const size_t from = static_cast<size_t>(at), to = std::min(from + 1, life.size() - 1);
  return Mix(life[from], life[to], at - static_cast<float>(from));
}

// Converts a vector from the object's units to the world.
static Vector3 Outward(const SceneObject& object, const Vector2& way) {
  return WorldPoint(object, {way.x, way.y, 0}) - WorldPosition(object);
}

// ---- playing ----

void Particles::Begin() {
  emitting_ = true;
  time_ = due_ = 0;
  place_ = WorldPosition(object());
}

void Particles::Play() {
  object().EachInChildren<Particles>([](Particles& one) {
    if (one.shown() && !one.emitting_) one.Begin();
  });
}
void Particles::Stop() {
  object().EachInChildren<Particles>([](Particles& one) { one.emitting_ = false; });
}
void Particles::Advance(float seconds) {
  object().EachInChildren<Particles>([&](Particles& one) {
    if (one.shown() && !one.playing()) one.Begin();
    one.Step(seconds);
  });
}

void Particles::OnAnimate() { Step(elapsed()); }
void Particles::OnShown() {
  if (playWhenShown) Begin();
}
void Particles::OnHidden() {
  emitting_ = false;
  live_.clear();
}

// ---- living ----

void Particles::Emit(int count) {
  for (; count > 0 && std::ssize(live_) < max; --count) {
    const Vector2 start = area * Vector2{Random::Range(-0.5f, 0.5f), Random::Range(-0.5f, 0.5f)};
    const Vector3 way = Quaternion::Degrees({0, 0, Pick(angle)}) * Vector3{Pick(speed), 0, 0};
    Particle& one = live_.emplace_back();
    one.position = WorldPoint(object(), {start.x, start.y, 0});
    one.velocity = Outward(object(), {way.x, way.y});
    one.lifetime = one.left = Pick(lifetime);
    one.size = Pick(size);
    one.spin = Pick(spin);
  }
}

void Particles::Step(float seconds) {
  constexpr float Longest = 0.05f;  // seconds; longer frames are divided, so that they leave no gaps in a stream
  if (!playing()) return;
  for (float left = seconds; left > Tolerance; left -= Longest) Move(std::min(left, Longest));
  if (target) Pull(seconds);
  std::erase_if(live_, [](const Particle& one) { return one.left <= Tolerance; });
  Redraw();
}

void Particles::Move(float seconds) {
  const Vector3 place = WorldPosition(object()), moved = trails ? Vector3() : place - place_;
  place_ = place;
  const Vector3 fall = Outward(object(), gravity) * seconds;
  for (Particle& one : live_) {
    one.left -= seconds;
    one.turn += one.spin * seconds;
    one.velocity = one.velocity + fall;
    one.position = one.position + one.velocity * seconds + moved;
  }
  if (!emitting_) return;
  const float from = time_;
  time_ += seconds;
  int count = 0;
  for (const Burst& burst : bursts)
    if (burst.time >= from - Tolerance && burst.time < time_ - Tolerance) count += burst.count;
  due_ += rate * (std::min(time_, duration) - from);
  const float whole = std::floor(due_ + Tolerance);
  due_ -= whole;
  Emit(count + static_cast<int>(whole));
  if (time_ < duration - Tolerance) return;
  emitting_ = loop;
  time_ = loop ? 0 : duration;
}

void Particles::Pull(float seconds) {
  const Vector3 goal = WorldPosition(*target);
  for (size_t i = 0; i < live_.size(); ++i) {
    Particle one = live_[i];
    if (one.left <= Tolerance) continue;
    const float distance = Distance(one.position, goal);
    if (distance <= Reach) Arrived(one);
    if (i >= live_.size()) return;  // the callback has removed particles
    const float step = pull * seconds * (pullOverLife.keys.empty() ? 1 : pullOverLife.At(one.age()));
    one.position = step < distance ? one.position + (goal - one.position) * (step / distance) : goal;
    live_[i] = one;
  }
}

// ---- drawing ----

void Particles::OnDraw(Painter& painter) {
  if (live_.empty()) return;
  const Vector2 known = Sprites::SizeOf(sprite), pixels = known.x > 0 ? known : Vector2{1, 1};  // else squares
  const float widest =
      std::ranges::max(live_, {}, &Particle::size).size * (sizes.empty() ? 1 : std::ranges::max(sizes));
  SDL_Texture* texture = known.x > 0 ? Sprites::Find(sprite, widest / pixels.x * painter.scale()) : nullptr;

  // The world's origin and axes in the object's units.
  const Vector3 origin = LocalPoint(object(), {}), x = LocalPoint(object(), {1, 0, 0}) - origin,
                y = LocalPoint(object(), {0, 1, 0}) - origin, z = LocalPoint(object(), {0, 0, 1}) - origin;
  for (const Particle& one : live_) {
    const float age = one.age(), width = one.size * Over(sizes, age, 1.f) / 2, height = width * pixels.y / pixels.x;
    const Vector3 centre = origin + x * one.position.x + y * one.position.y + z * one.position.z;
    const Quaternion turn = Quaternion::Degrees({0, 0, one.turn});
    std::array<Corner, 4> corners{{{{-width, -height}, {0, 1}}, {{-width, height}, {0, 0}}, {{width, height}, {1, 0}},
        {{width, -height}, {1, 1}}}};
    for (Corner& corner : corners) {
      const Vector3 at = turn * Vector3{corner.at.x, corner.at.y, 0};
      corner.at = {at.x, at.y};
    }
    painter.Draw(corners, *color * Over(colors, age, Color()), texture, centre);
  }
}

}  // namespace engine
