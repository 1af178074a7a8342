#pragma once
// Cameras, and the projection of the world to the screen.
#include "engine/space.h"

namespace engine {

// Projects points of an object to the screen. Dividing x and y of the result by its z gives pixels from the bottom
// left. For points behind the camera, z is 0 or less.
struct Projection {
  Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 0}, origin{0, 0, 1};

  Vector3 operator*(const Vector3& p) const { return origin + x * p.x + y * p.y + z * p.z; }
  Projection Below(const Vector3& position, const Vector3& rotation, const Vector3& scale) const;  // for a child
  Vector2 Point(const Vector3& p) const;                                                           // in pixels
  std::optional<Vector2> Local(Vector2 screen) const;  // the point with z = 0 that is seen at this pixel
  bool flat() const;                                   // parallel lines stay parallel
  bool upright() const;                                // flat, and horizontal lines stay horizontal
};

// Looks along the z axis of its object. Draws the canvases that name it; the main camera also draws those without one.
class Camera : public Component {
 public:
  static Camera* Main();                     // null when none is shown
  static const std::vector<Camera*>& All();  // all shown cameras, in drawing order

  Drawn<bool> main = true;  // the first shown camera with this flag is the main one
  Drawn<bool> perspective = true;
  Drawn<float> fieldOfView = 60.f;              // degrees from bottom to top
  Drawn<float> size = 5.f;                      // without perspective: half the visible height, in units of the world
  Drawn<Rect> viewport = Rect{0, 0, 1, 1};      // its part of the screen, as fractions
  Drawn<Color> background = Color{0, 0, 0, 1};  // alpha 0 keeps what other cameras drew
  Drawn<int> depth = 0;                         // cameras with a higher depth draw later

  Vector2 ToScreen(const Vector3& world) const;
  Vector3 ToWorld(Vector2 screen, float distance) const;  // `distance` is measured along its direction
  float Distance(const Vector3& world) const;

  Rect Pixels() const;                    // the viewport in pixels
  float PixelSize(float distance) const;  // what a pixel covers at that distance, in units of the world
  Projection View() const;                // projects points of the world

  void OnShown() override;
  void OnHidden() override;
};

}  // namespace engine

using engine::Camera;
