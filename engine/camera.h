#pragma once
// What of the world is seen, and where on the screen.
#include "engine/space.h"

namespace engine {

// Takes the points of an object to the screen. The third number of a point divides the other two, which gives pixels,
// counted from the bottom left; what lies behind a camera has none above 0.
struct Projection {
  Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 0}, origin{0, 0, 1};

  Vector3 operator*(const Vector3& p) const { return origin + x * p.x + y * p.y + z * p.z; }
  Projection Below(const Vector3& position, const Vector3& rotation, const Vector3& scale) const;  // of a child
  Vector2 Point(const Vector3& p) const;                                                           // in pixels
  std::optional<Vector2> Local(Vector2 screen) const;  // the point whose third coordinate is 0
  bool flat() const;                                   // what is parallel stays so
  bool upright() const;                                // what is level, too
};

// Looks ahead from its object. Draws the canvases that name it, and the main one those that name none.
class Camera : public Component {
 public:
  static Camera* Main();                     // null when none is shown
  static const std::vector<Camera*>& All();  // those that are shown, in the order in which they draw

  Drawn<bool> main = true;  // the first such camera is the main one
  Drawn<bool> perspective = true;
  Drawn<float> fieldOfView = 60.f;              // degrees from bottom to top
  Drawn<float> size = 5.f;                      // without perspective: half the height that it sees
  Drawn<Rect> viewport = Rect{0, 0, 1, 1};      // its part of the screen
  Drawn<Color> background = Color{0, 0, 0, 1};  // with alpha 0 what other cameras drew stays
  Drawn<int> depth = 0;                         // the higher one draws later

  Vector2 ToScreen(const Vector3& world) const;
  Vector3 ToWorld(Vector2 screen, float distance) const;  // counted along its direction
  float Distance(const Vector3& world) const;

  Rect Pixels() const;                    // the viewport
  float PixelSize(float distance) const;  // what one covers there, in units of the world
  Projection View() const;                // of points in the world

  void OnShown() override;
  void OnHidden() override;
};

}  // namespace engine

using engine::Camera;
