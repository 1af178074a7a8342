#include "engine/space.h"

COMPONENT(engine::Rectangle, Component) { FIELDS(anchorMin, anchorMax, pivot, sizeDelta, unplaced) }

namespace engine {

// ---- rotations ----

Quaternion operator*(const Quaternion& a, const Quaternion& b) {
  return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
      a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}

Vector3 operator*(const Quaternion& rotation, const Vector3& v) {
  const Vector3 axis{rotation.x, rotation.y, rotation.z}, across = Cross(axis, v) * 2;
  return v + across * rotation.w + Cross(axis, across);
}

Quaternion Quaternion::FromDegrees(const Vector3& rotation) {
  if (rotation == Vector3()) return {};
  const auto sine_and_cosine_of_half = [](float degrees) {
    return std::pair(std::sin(degrees / DegreesPerRadian / 2), std::cos(degrees / DegreesPerRadian / 2));
  };
  const auto [x, wx] = sine_and_cosine_of_half(rotation.x);
  const auto [y, wy] = sine_and_cosine_of_half(rotation.y);
  const auto [z, wz] = sine_and_cosine_of_half(rotation.z);
  return Quaternion{0, y, 0, wy} * Quaternion{x, 0, 0, wx} * Quaternion{0, 0, z, wz};
}

Vector3 Quaternion::ToDegrees() const {
  const float sine = std::clamp(2 * (w * x - y * z), -1.f, 1.f);
  Vector3 angles{std::asin(sine), 0, 0};
  if (std::abs(sine) < 0.99999f) {
    angles.y = std::atan2(2 * (x * z + w * y), 1 - 2 * (x * x + y * y));
    angles.z = std::atan2(2 * (x * y + w * z), 1 - 2 * (x * x + z * z));
  } else {  // the object looks straight up or down, so y and z turn it about the same axis, and z can stay 0
    angles.y = std::atan2(-2 * (x * z - w * y), 1 - 2 * (y * y + z * z));
  }
  return angles * DegreesPerRadian;
}

Quaternion Quaternion::LookRotation(const Vector3& direction, const Vector3& up) {
  const Vector3 forward = Normalized(direction);
  if (forward == Vector3()) return {};
  const float horizontal_length = std::hypot(forward.x, forward.z);
  const Quaternion without_roll = FromDegrees({-std::atan2(forward.y, horizontal_length) * DegreesPerRadian,
      std::atan2(forward.x, forward.z) * DegreesPerRadian, 0});
  const Vector3 local_up = without_roll.Inverse() * up;
  return without_roll * FromDegrees({0, 0, -std::atan2(local_up.x, local_up.y) * DegreesPerRadian});
}

Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t) {
  t = std::clamp(t, 0.f, 1.f);
  float cosine = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
  const float sign = cosine < 0 ? -1.f : 1.f;  // b and -b are the same rotation; this selects the one nearer to a
  cosine = std::min(std::abs(cosine), 1.f);
  float weight_a = 1 - t, weight_b = t;
  if (cosine < 0.9995f) {
    const float angle = std::acos(cosine), sine = std::sin(angle);
    weight_a = std::sin(weight_a * angle) / sine;
    weight_b = std::sin(weight_b * angle) / sine;
  }
  weight_b *= sign;
  const Quaternion mixed{a.x * weight_a + b.x * weight_b, a.y * weight_a + b.y * weight_b,
      a.z * weight_a + b.z * weight_b, a.w * weight_a + b.w * weight_b};
  const float length = std::sqrt(mixed.x * mixed.x + mixed.y * mixed.y + mixed.z * mixed.z + mixed.w * mixed.w);
  return {mixed.x / length, mixed.y / length, mixed.z / length, mixed.w / length};
}

// ---- rectangles ----

Rect AreaOf(const SceneObject& object) { return object.rectangle() ? object.rectangle()->rect() : Rect(); }

static Rect ParentRect(const SceneObject& object) { return object.parent() ? AreaOf(*object.parent()) : Rect(); }

Rect Rectangle::rect() const { return rect(ParentRect(object())); }

Rect Rectangle::rect(const Rect& parent_area) const {
  const Vector2 span = *anchorMax - *anchorMin;
  const Vector2 size = span * Vector2{parent_area.width, parent_area.height} + *sizeDelta;
  return {-pivot->x * size.x, -pivot->y * size.y, size.x, size.y};
}

std::array<Vector3, 4> Rectangle::Corners() const {
  const Rect r = rect();
  return {WorldPoint(object(), {r.x, r.y, 0}), WorldPoint(object(), {r.x, r.y + r.height, 0}),
      WorldPoint(object(), {r.x + r.width, r.y + r.height, 0}), WorldPoint(object(), {r.x + r.width, r.y, 0})};
}

void Rectangle::SetSize(Vector2 size) { SetSize(size, ParentRect(object())); }
void Rectangle::SetSize(Vector2 size, const Rect& parent_area) {
  sizeDelta = size - (*anchorMax - *anchorMin) * Vector2{parent_area.width, parent_area.height};
}

// Returns where the pivot lies if SceneObject::position is 0. The result is relative to the parent's pivot.
static Vector3 AnchorPoint(const Rectangle& rectangle, const Rect& parent_area) {
  const Vector2 fraction = *rectangle.anchorMin + (*rectangle.anchorMax - *rectangle.anchorMin) * *rectangle.pivot;
  return {parent_area.x + parent_area.width * fraction.x, parent_area.y + parent_area.height * fraction.y, 0};
}

Vector3 Rectangle::LocalPosition() const { return LocalPosition(ParentRect(object())); }
Vector3 Rectangle::LocalPosition(const Rect& parent_area) const {
  return AnchorPoint(*this, parent_area) + *object().position;
}
void Rectangle::SetLocalPosition(const Vector3& position) { SetLocalPosition(position, ParentRect(object())); }
void Rectangle::SetLocalPosition(const Vector3& position, const Rect& parent_area) {
  object().position = position - AnchorPoint(*this, parent_area);
}

// ---- positions, rotations and scales in the world ----

Vector3 LocalPosition(const SceneObject& object) {
  return object.rectangle() ? object.rectangle()->LocalPosition() : *object.position;
}

// Returns 0 for each axis on which b is 0.
static Vector3 Divide(const Vector3& a, const Vector3& b) {
  const auto divide = [](float x, float y) { return y == 0 ? 0 : x / y; };
  return {divide(a.x, b.x), divide(a.y, b.y), divide(a.z, b.z)};
}

Vector3 WorldPoint(const SceneObject& object, const Vector3& local) {
  Vector3 point = local;
  for (const SceneObject* ancestor = &object; ancestor; ancestor = ancestor->parent())
    point = LocalPosition(*ancestor) + Quaternion::FromDegrees(ancestor->rotation) * (point * *ancestor->scale);
  return point;
}

Vector3 LocalPoint(const SceneObject& object, const Vector3& world) {
  const Vector3 parent_point = object.parent() ? LocalPoint(*object.parent(), world) : world;
  return Divide(
      Quaternion::FromDegrees(object.rotation).Inverse() * (parent_point - LocalPosition(object)), object.scale);
}

Quaternion WorldRotation(const SceneObject& object) {
  const Quaternion rotation = Quaternion::FromDegrees(object.rotation);
  return object.parent() ? WorldRotation(*object.parent()) * rotation : rotation;
}

static Vector3 WorldScale(const SceneObject& object) {
  return object.parent() ? WorldScale(*object.parent()) * *object.scale : *object.scale;
}

Placement WorldPlacement(const SceneObject& object) {
  return {WorldPosition(object), WorldRotation(object).ToDegrees(), WorldScale(object)};
}

void SetWorldPosition(SceneObject& object, const Vector3& position) {
  const Vector3 local = object.parent() ? LocalPoint(*object.parent(), position) : position;
  if (object.rectangle())
    object.rectangle()->SetLocalPosition(local);
  else
    object.position = local;
}

void SetWorldRotation(SceneObject& object, const Quaternion& rotation) {
  object.rotation =
      object.parent() ? (WorldRotation(*object.parent()).Inverse() * rotation).ToDegrees() : rotation.ToDegrees();
}

void SetWorldPlacement(SceneObject& object, const Placement& placement) {
  object.scale = object.parent() ? Divide(placement.scale, WorldScale(*object.parent())) : placement.scale;
  SetWorldRotation(object, Quaternion::FromDegrees(placement.rotation));
  SetWorldPosition(object, placement.position);
}

void ResetPlacement(SceneObject& object) {
  object.position = object.rotation = Vector3();
  object.scale = Vector3{1, 1, 1};
}

void LookAt(SceneObject& object, const Vector3& point) {
  if (!AlmostEqual(point, WorldPosition(object)))
    SetWorldRotation(object, Quaternion::LookRotation(point - WorldPosition(object)));
}

Vector3 Forward(const SceneObject& object) { return WorldRotation(object) * Vector3{0, 0, 1}; }

}  // namespace engine
