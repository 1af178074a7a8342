#include "engine/camera.h"

#include <numbers>

#include "engine/device.h"

COMPONENT(engine::Camera, Component) { FIELDS(main, perspective, fieldOfView, size, viewport, background, depth) }

namespace engine {

Projection Projection::ForChild(const Vector3& position, const Vector3& rotation, const Vector3& scale) const {
  Projection child{x_axis * scale.x, y_axis * scale.y, z_axis * scale.z, *this * position};
  if (rotation == Vector3()) return child;
  const Quaternion quaternion = Quaternion::FromDegrees(rotation);
  const auto project = [&](const Vector3& axis) { return x_axis * axis.x + y_axis * axis.y + z_axis * axis.z; };
  child.x_axis = project(quaternion * Vector3{scale.x, 0, 0});
  child.y_axis = project(quaternion * Vector3{0, scale.y, 0});
  child.z_axis = project(quaternion * Vector3{0, 0, scale.z});
  return child;
}

Vector2 Projection::Point(const Vector3& p) const {
  const Vector3 projected = *this * p;
  return projected.z == 0 ? Vector2() : Vector2{projected.x / projected.z, projected.y / projected.z};
}

std::optional<Vector2> Projection::ToLocal(Vector2 pixel) const {
  const auto coefficients = [&](const Vector3& axis) {
    return Vector2{axis.x - pixel.x * axis.z, axis.y - pixel.y * axis.z};
  };
  const Vector2 a = coefficients(x_axis), b = coefficients(y_axis), c = coefficients(origin);
  // The point (u, v, 0) is seen at `pixel` if a * u + b * v + c is (0, 0). The following lines solve this equation for
  // u and v.
  const float determinant = a.x * b.y - b.x * a.y;
  if (std::abs(determinant) < 1e-12f) return {};  // the object is seen exactly from the side, or its scale is 0
  return Vector2{(b.x * c.y - c.x * b.y) / determinant, (c.x * a.y - a.x * c.y) / determinant};
}

static bool IsNegligible(float value, float reference) { return std::abs(value) <= 1e-5f * std::abs(reference); }
// Returns whether perspective has no visible effect on a flat object of 100 x 100 units. The projected x and y are
// divided by the projected z, so z must be almost the same for the whole object.
bool Projection::IsAffine() const {
  return IsNegligible(x_axis.z * 100, origin.z) && IsNegligible(y_axis.z * 100, origin.z);
}
bool Projection::IsUnrotated() const {
  return IsAffine() && x_axis.x > 0 && y_axis.y > 0 && IsNegligible(x_axis.y, x_axis.x) &&
         IsNegligible(y_axis.x, y_axis.y);
}

static std::vector<Camera*>& shown_cameras = *new std::vector<Camera*>;

void Camera::OnShown() { shown_cameras.push_back(this); }
void Camera::OnHidden() { std::erase(shown_cameras, this); }

const std::vector<Camera*>& Camera::All() {
  const auto depth = [](const Camera* camera) { return *camera->depth; };
  if (!std::ranges::is_sorted(shown_cameras, {}, depth)) std::ranges::stable_sort(shown_cameras, {}, depth);
  return shown_cameras;
}

Camera* Camera::Main() {
  const auto found = std::ranges::find_if(All(), [](const Camera* camera) { return *camera->main; });
  return found == All().end() ? nullptr : *found;
}

Rect Camera::ScreenArea() const {
  const auto [width, height] = Device::screen;
  return {viewport->x * width, viewport->y * height, viewport->width * width, viewport->height * height};
}

float Camera::PixelSize(float distance) const {
  const float half_height = perspective ? std::tan(fieldOfView * std::numbers::pi_v<float> / 360) * distance : *size;
  return 2 * half_height / std::max(ScreenArea().height, 1.f);
}

Projection Camera::View() const {
  const Rect area = ScreenArea();
  const Vector3 middle{area.x + area.width / 2, area.y + area.height / 2, 1};
  const float scale = 1 / PixelSize(1);
  // Points straight ahead of the camera appear in the middle of the screen. Without perspective, `middle` is therefore
  // the origin. With perspective, it is the z axis, since Projection::Point divides all positions by the distance.
  const Projection unrotated = perspective ? Projection{{scale, 0, 0}, {0, scale, 0}, middle, {}}
                                           : Projection{{scale, 0, 0}, {0, scale, 0}, {}, middle};
  const Quaternion to_camera = WorldRotation(object()).Inverse();
  const auto project = [&](const Vector3& axis) { return unrotated * (to_camera * axis) - unrotated.origin; };
  Projection view{project({1, 0, 0}), project({0, 1, 0}), project({0, 0, 1}), unrotated.origin};
  view.origin = view * (WorldPosition(object()) * -1);  // until here, `view` ignored the camera's position
  return view;
}

Vector2 Camera::ToScreen(const Vector3& world) const { return View().Point(world); }

Vector3 Camera::ToWorld(Vector2 pixel, float distance) const {
  const Rect area = ScreenArea();
  const float pixel_size = PixelSize(distance);
  const Vector3 offset{
      (pixel.x - area.x - area.width / 2) * pixel_size, (pixel.y - area.y - area.height / 2) * pixel_size, distance};
  return WorldPosition(object()) + WorldRotation(object()) * offset;
}

float Camera::Distance(const Vector3& world) const { return Dot(world - WorldPosition(object()), Forward(object())); }

}  // namespace engine
