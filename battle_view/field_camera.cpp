#include "battle_view/field_camera.h"

#include <numbers>

#include "engine/device.h"

COMPONENT(FieldCamera, Component) { FIELDS(top, bottom, near, far, width, least_tilt, greatest_tilt, zoom) }

// `low` and `high` are the edges of the free part of the screen, and `pixel` is the size of a pixel. Each is given as a
// tangent, that is, as a height in world units at a distance of 1 from the camera.
void FieldCamera::OnFrame() {
  constexpr float Degree = std::numbers::pi_v<float> / 180;
  const Ref camera = object().GetInChildren<Camera>();
  if (!camera) return;
  const engine::Rect seen = camera->Pixels(), safe = engine::Device::safe_area;
  const float pixel = camera->PixelSize(1), middle = seen.y + seen.height / 2,
              scale = safe.height > 1.6f * safe.width ? safe.width / 1080 : safe.height / 1920;
  const float low = (safe.y + bottom * scale - middle) * pixel,
              high = (safe.y + safe.height - top * scale - middle) * pixel, length = far - near;
  // At this distance, the board's near edge is as wide as the screen.
  const float nearest = width / (safe.width * pixel);

  // With this tilt the board fills both the width and the height.
  const float tilt_sine = (high - low) * nearest / length / std::hypot(1.f, high);
  const float tilt =
      std::clamp((std::atan(high) + std::asin(std::min(tilt_sine, 1.f))) / Degree, least_tilt, greatest_tilt) * Degree;
  const float down = std::sin(tilt), ahead = std::cos(tilt);
  // From the camera to the board's near edge.
  const float distance = std::max(nearest, length * (down - high * ahead) / (high - low));
  const float below = low * distance, back = distance + zoom;
  object().rotation = Vector3{tilt / Degree, 0, 0};
  object().position = Vector3{0, back * down - below * ahead, near - back * ahead - below * down};
}
