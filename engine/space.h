#pragma once
// Where objects are: the areas of widgets, rotations, calculations with vectors, and conversions between local and
// world positions.
#include <array>
#include <numbers>

#include "engine/scene.h"

namespace engine {

// The area of a widget. `anchorMin` and `anchorMax` are points of the parent's area, and `pivot` is a point of the
// widget's own area. All three are fractions, measured from the bottom left.
//
// If both anchors are the same point, the widget keeps its size. If they differ, the widget grows with its parent.
//
// SceneObject::position is the position of the pivot, relative to a point between the anchors. This point is anchorMin
// if the pivot is 0, the middle between the anchors if the pivot is 0.5, and anchorMax if the pivot is 1.
class Rectangle : public Component {
 public:
  Drawn<Vector2> anchorMin = Vector2{0.5f, 0.5f}, anchorMax = Vector2{0.5f, 0.5f}, pivot = Vector2{0.5f, 0.5f};
  Drawn<Vector2> sizeDelta = Vector2{100, 100};  // the area's size, minus the distance between the anchors
  Drawn<bool> unplaced = false;                  // true: the parent's layout ignores this widget

  Rect rect() const;                       // relative to the pivot
  std::array<Vector3, 4> Corners() const;  // world positions: bottom left, top left, top right, bottom right
  void SetSize(Vector2 size);              // sets the area's size by changing sizeDelta
  // The position of this widget's pivot, relative to the parent's pivot.
  Vector3 LocalPosition() const;
  void SetLocalPosition(const Vector3& position);

  // Faster versions of the functions above, for callers that already know the parent's area.
  Rect rect(const Rect& parent_area) const;
  void SetSize(Vector2 size, const Rect& parent_area);
  Vector3 LocalPosition(const Rect& parent_area) const;
  void SetLocalPosition(const Vector3& position, const Rect& parent_area);

  void FillParent() {
    anchorMin = Vector2{0, 0};
    anchorMax = Vector2{1, 1};
    sizeDelta = Vector2{0, 0};
  }
};

constexpr float DegreesPerRadian = 180 / std::numbers::pi_v<float>;

// A rotation. FromDegrees and ToDegrees convert from and to the angles of SceneObject::rotation. These angles turn the
// object about the axes of its parent: first about z, then about x, then about y.
struct Quaternion {
  float x = 0, y = 0, z = 0, w = 1;
  static Quaternion FromDegrees(const Vector3& rotation);
  // The rotation that turns the z axis to `direction`, and the y axis as close to `up` as possible.
  static Quaternion LookRotation(const Vector3& direction, const Vector3& up = {0, 1, 0});
  Vector3 ToDegrees() const;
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
Rect AreaOf(const SceneObject& object);            // relative to the pivot; empty if the object has no Rectangle
Vector3 LocalPosition(const SceneObject& object);  // of the pivot, relative to the parent's pivot
Placement WorldPlacement(const SceneObject& object);
void SetWorldPlacement(SceneObject& object, const Placement& placement);

Quaternion WorldRotation(const SceneObject& object);
void SetWorldRotation(SceneObject& object, const Quaternion& rotation);
Vector3 WorldPoint(const SceneObject& object, const Vector3& local);  // `local` is relative to the object's pivot
Vector3 LocalPoint(const SceneObject& object, const Vector3& world);
inline Vector3 WorldPosition(const SceneObject& object) { return WorldPoint(object, {}); }
void SetWorldPosition(SceneObject& object, const Vector3& position);
void ResetPlacement(SceneObject& object);                // sets position and rotation to 0, and scale to 1
void LookAt(SceneObject& object, const Vector3& point);  // turns the object's z axis to the point
Vector3 Forward(const SceneObject& object);              // the direction of the object's z axis in the world

}  // namespace engine
