#include "battle_view/field_camera.h"

#include <numbers>

#include "engine/device.h"

COMPONENT(FieldCamera, Component) { FIELDS(top, bottom, near, far, width, least_tilt, greatest_tilt, zoom) }

void FieldCamera::OnFrame() {
  constexpr float Degree = std::numbers::pi_v<float> / 180;
  const Ref camera = object().GetInChildren<Camera>();
  if (!camera) return;
  const engine::Rect viewport = camera->ScreenArea(), safe_area = engine::Device::safe_area;
  // Screen pixels per canvas unit. The canvas is 1080 units wide on tall screens, and 1920 units high on wide ones.
  const float scale = safe_area.height > 1.6f * safe_area.width ? safe_area.width / 1080 : safe_area.height / 1920;

  // The board must appear between the hand of cards and the bar at the top. `lower_edge` and `upper_edge` are the
  // slopes at which the camera sees the edges of this area: 0 is straight ahead, and 1 is 45 degrees upwards.
  const float pixel_size = camera->PixelSize(1), middle = viewport.y + viewport.height / 2;
  const float lower_edge = (safe_area.y + bottom * scale - middle) * pixel_size,
              upper_edge = (safe_area.y + safe_area.height - top * scale - middle) * pixel_size;

  // The distance from the camera at which the board's near edge is as wide as the screen.
  const float least_distance = width / (safe_area.width * pixel_size);
  const float length = far - near;
  // `best_tilt` is the tilt with which the board, seen from `least_distance`, exactly fills the area. Its equation is:
  //   length * (sin(tilt) - upper_edge * cos(tilt)) = (upper_edge - lower_edge) * least_distance
  // The left side can be written with a single sine:
  //   length * hypot(1, upper_edge) * sin(tilt - atan(upper_edge))
  // So the code first calculates this sine, and then the tilt.
  const float sine = (upper_edge - lower_edge) * least_distance / length / std::hypot(1.f, upper_edge);
  const float best_tilt = std::atan(upper_edge) + std::asin(std::min(sine, 1.f));
  const float tilt = std::clamp(best_tilt / Degree, least_tilt, greatest_tilt) * Degree;

  const float down = std::sin(tilt), ahead = std::cos(tilt);  // the camera's direction
  // The distance from the camera to the board's near edge during a fight. It is the shortest distance at which the area
  // is wide enough and high enough for the board.
  const float distance = std::max(least_distance, length * (down - upper_edge * ahead) / (upper_edge - lower_edge));
  // Before the fight, the camera is farther away, since CameraZoom moves it forwards by `zoom` when the fight begins.
  const float distance_before_zoom = distance + zoom;
  // How far the board's near edge is above the camera's line of sight. Negative if the edge is below this line.
  const float near_edge_height = lower_edge * distance;
  object().rotation = Vector3{tilt / Degree, 0, 0};
  // The way from the board's near edge to the camera is `distance_before_zoom` long against the camera's direction, and
  // `near_edge_height` long downwards, at a right angle to this direction.
  object().position = Vector3{0, distance_before_zoom * down - near_edge_height * ahead,
      near - distance_before_zoom * ahead - near_edge_height * down};
}
