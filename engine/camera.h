#pragma once
// Cameras, and the projection of the world to the screen.
#include "engine/space.h"

namespace engine {

// Projects points of an object to pixels of the screen, which are counted from the bottom left. A projected point p has
// homogeneous coordinates: its pixel is (p.x / p.z, p.y / p.z). If p.z is 0 or less, the point is behind the camera.
struct Projection {
  // The projections of the object's axes and origin.
  Vector3 x_axis{1, 0, 0}, y_axis{0, 1, 0}, z_axis{0, 0, 0}, origin{0, 0, 1};

  Vector3 operator*(const Vector3& p) const { return origin + x_axis * p.x + y_axis * p.y + z_axis * p.z; }
  Projection ForChild(const Vector3& position, const Vector3& rotation, const Vector3& scale) const;
  Vector2 Point(const Vector3& p) const;  // the pixel at which the point is seen
  // Returns the point of the object's plane z = 0 that is seen at this pixel. Returns nothing if the plane is seen
  // exactly from the side.
  std::optional<Vector2> ToLocal(Vector2 pixel) const;
  bool IsAffine() const;     // without perspective: parallel lines stay parallel
  bool IsUnrotated() const;  // affine, and neither rotated nor mirrored
};

// Looks along the z axis of its object. Draws the canvases whose field Canvas::camera refers to this camera. The main
// camera also draws the canvases whose camera is empty or hidden. Canvases in the mode Overlay need no camera.
class Camera : public Component {
 public:
  static Camera* Main();                     // null when no main camera is shown
  static const std::vector<Camera*>& All();  // all shown cameras, in drawing order

  Drawn<bool> main = true;  // the main camera is the first one in All() that has this flag
  Drawn<bool> perspective = true;
  Drawn<float> fieldOfView = 60.f;              // the angle from the bottom to the top of the picture, in degrees
  Drawn<float> size = 5.f;                      // without perspective: half the visible height, in units of the world
  Drawn<Rect> viewport = Rect{0, 0, 1, 1};      // the part of the screen that the camera fills, as fractions
  Drawn<Color> background = Color{0, 0, 0, 1};  // alpha 0 keeps what other cameras drew
  Drawn<int> depth = 0;                         // cameras with a higher depth draw later

  // Distances are measured from the camera, along the direction in which it looks.
  Vector2 ToScreen(const Vector3& world) const;
  Vector3 ToWorld(Vector2 pixel, float distance) const;
  float Distance(const Vector3& world) const;

  Rect ScreenArea() const;                // the viewport, in pixels
  float PixelSize(float distance) const;  // the size of a pixel at this distance, in units of the world
  Projection View() const;                // projects points of the world to the screen

  void OnShown() override;
  void OnHidden() override;
};

}  // namespace engine

using engine::Camera;
