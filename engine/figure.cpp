#include "engine/figure.h"

#include "engine/draw.h"

COMPONENT(engine::Figure, Component) { FIELDS(flash, dissolved) }
COMPONENT(engine::Billboard, Component) { FIELDS(pointed) }

namespace engine {

void Figure::OnLateFrame() {
  const Camera* camera = Camera::Main();
  if (!camera) return;
  const Quaternion camera_rotation = WorldRotation(camera->object());
  // The figure is mirrored while its parent faces left, as seen from the camera. The 0.1 turns `right` slightly
  // forwards. Without it, rounding errors would make the figure flip back and forth while its parent faces straight
  // towards the camera or away from it.
  const Vector3 right = camera_rotation * Vector3{1, 0, 0.1f};
  const bool mirrored = Dot(Forward(*object().parent()), right) < 0;
  // The figure is mirrored by turning it by 180 degrees, not by a negative scale. Effects such as muzzle flashes copy
  // the figure's rotation, so they are mirrored, too.
  SetWorldRotation(object(), mirrored ? camera_rotation * Quaternion::FromDegrees({0, 180, 0}) : camera_rotation);
  object().scale = Vector3{1 + 0.14f * flash, 1 - 0.18f * flash, 1};
}

void Figure::AdjustLook(Look& look) {
  look.effects_below.glow = look.effects.glow = flash;
  look.effects_below.dissolved = look.effects.dissolved = dissolved;
}

void Billboard::OnLateFrame() {
  const Camera* camera = Camera::Main();
  if (!camera) return;
  const Quaternion camera_rotation = WorldRotation(camera->object());
  float angle = 0;
  if (pointed) {
    const Vector3 direction = camera_rotation.Inverse() * Forward(*object().parent());
    angle = std::atan2(direction.y, direction.x) * DegreesPerRadian;
  }
  SetWorldRotation(object(), camera_rotation * Quaternion::FromDegrees({0, 0, angle}));
}

}  // namespace engine
