#pragma once
// Rectangles with anchors, rotations, and positions in the world.
#include <array>

#include "engine/scene.h"

namespace engine {

// The area of a widget. Anchors are points of the parent's area, and the pivot is a point of its own area, all as
// fractions. The object's position is the offset to the pivot from the corresponding point between the anchors.
class Rectangle : public Component {
 public:
  Drawn<Vector2> anchorMin = Vector2{0.5f, 0.5f}, anchorMax = Vector2{0.5f, 0.5f}, pivot = Vector2{0.5f, 0.5f};
  Drawn<Vector2> sizeDelta = Vector2{100, 100};  // what is added to the distance between the anchors to get the size
  Drawn<bool> unplaced = false;                  // true: the parent's layout doesn't move it

  Rect rect() const;                       // relative to its pivot
  std::array<Vector3, 4> Corners() const;  // world positions: bottom left, top left, top right, bottom right
  void SetSize(Vector2 size);              // the whole size, wherever the anchors are
  void SetSize(Vector2 size, const Rect& outer);
  // Position of the pivot, relative to the parent's pivot.
  Vector3 LocalPosition() const;
  // Faster, for callers that know the parent's area (`outer`) already.
  Rect rect(const Rect& outer) const;
  Vector3 LocalPosition(const Rect& outer) const;
  void SetLocalPosition(const Vector3& position);
  void SetLocalPosition(const Vector3& position, const Rect& outer);
  void FillParent() {
    anchorMin = Vector2{0, 0};
    anchorMax = Vector2{1, 1};
    sizeDelta = Vector2{0, 0};
  }
};

// A rotation. Degrees() converts it from and to the angles of SceneObject::rotation, which apply in the order z, x, y.
struct Quaternion {
  float x = 0, y = 0, z = 0, w = 1;
  static Quaternion Degrees(const Vector3& rotation);
  static Quaternion Looking(const Vector3& direction, const Vector3& up = {0, 1, 0});
  Vector3 Degrees() const;
  Quaternion Inverse() const { return {-x, -y, -z, w}; }
  friend Quaternion operator*(const Quaternion& a, const Quaternion& b);
  friend Vector3 operator*(const Quaternion& rotation, const Vector3& v);
};
Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t);

inline float Dot(const Vector3& a, const Vector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline float Length(const Vector3& v) { return std::sqrt(Dot(v, v)); }
inline float Distance(const Vector3& a, const Vector3& b) { return Length(b - a); }
inline Vector3 Normalized(const Vector3& v) { return Length(v) > 1e-5f ? v * (1 / Length(v)) : Vector3(); }
inline Vector3 Cross(const Vector3& a, const Vector3& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline bool AlmostEqual(const Vector3& a, const Vector3& b) { return Dot(b - a, b - a) < 1e-10f; }

// Position, rotation (degrees about x, y and z) and scale in the world.
struct Placement {
  Vector3 position, rotation, scale{1, 1, 1};
};
Rect AreaOf(const SceneObject& object);            // empty if it has no Rectangle
Vector3 LocalPosition(const SceneObject& object);  // of its pivot, relative to the parent's pivot
Placement WorldPlacement(const SceneObject& object);
void SetWorldPlacement(SceneObject& object, const Placement& placement);

Quaternion WorldRotation(const SceneObject& object);
void SetWorldRotation(SceneObject& object, const Quaternion& rotation);
Vector3 WorldPoint(const SceneObject& object, const Vector3& local);  // `local` is relative to the object's pivot
Vector3 LocalPoint(const SceneObject& object, const Vector3& world);
inline Vector3 WorldPosition(const SceneObject& object) { return WorldPoint(object, {}); }
void SetWorldPosition(SceneObject& object, const Vector3& position);
void ResetPlacement(SceneObject& object);  // resets position, rotation and scale
void LookAt(SceneObject& object, const Vector3& point);
Vector3 Forward(const SceneObject& object);

}  // namespace engine
