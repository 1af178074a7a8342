#include "engine/figure.h"

#include "engine/draw.h"

COMPONENT(engine::Figure, Component) { FIELDS(flash, dissolved) }
COMPONENT(engine::Billboard, Component) { FIELDS(pointed) }

namespace engine {

// Mirrors by showing the back, not by a negative scale, so that objects attached to the figure turn with it.
void Figure::OnLateFrame() {
  const Camera* camera = Camera::Main();
  if (!camera) return;
  const Quaternion front = WorldRotation(camera->object());
  // A parent that looks straight away from the camera counts as facing right, one that looks at it as facing left.
  const bool mirrored = Dot(Forward(*object().parent()), front * Vector3{1, 0, 0.1f}) < 0;
  SetWorldRotation(object(), mirrored ? front * Quaternion::Degrees({0, 180, 0}) : front);
  object().scale = Vector3{1 + 0.14f * flash, 1 - 0.18f * flash, 1};  // a hit squeezes the figure
}

void Figure::OnLook(Look& look) {
  look.passed_on.glow = look.effects.glow = flash;
  look.passed_on.dissolved = look.effects.dissolved = dissolved;
}

void Billboard::OnLateFrame() {
  const Camera* camera = Camera::Main();
  if (!camera) return;
  const Quaternion front = WorldRotation(camera->object());
  const Vector3 direction = pointed ? front.Inverse() * Forward(*object().parent()) : Vector3();
  SetWorldRotation(object(), front * Quaternion::Degrees({0, 0, std::atan2(direction.y, direction.x) * 57.29578f}));
}

}  // namespace engine
