#include "engine/figure.h"

#include "engine/draw.h"

COMPONENT(engine::Figure, Component) { FIELDS(flash, dissolved) }
COMPONENT(engine::Billboard, Component) { FIELDS(pointed) }

namespace engine {

// A mirrored one shows its back. So scales stay what they are, and what is put on it turns with it.
void Figure::OnLateFrame() {
  const Camera* camera = Camera::Main();
  if (!camera) return;
  const Quaternion front = WorldTurn(camera->object());
  // Who looks straight away from the viewer looks to the right, who looks at him to the left.
  const bool mirrored = Dot(Forward(*object().parent()), front * Vector3{1, 0, 0.1f}) < 0;
  SetWorldTurn(object(), mirrored ? front * Quaternion::Degrees({0, 180, 0}) : front);
  object().scale = Vector3{1 + 0.14f * flash, 1 - 0.18f * flash, 1};  // what hits it squeezes it
}

void Figure::OnLook(Look& look) {
  look.passed_on.glow = look.effects.glow = flash;
  look.passed_on.dissolved = look.effects.dissolved = dissolved;
}

void Billboard::OnLateFrame() {
  const Camera* camera = Camera::Main();
  if (!camera) return;
  const Quaternion front = WorldTurn(camera->object());
  const Vector3 way = pointed ? front.Inverse() * Forward(*object().parent()) : Vector3();
  SetWorldTurn(object(), front * Quaternion::Degrees({0, 0, std::atan2(way.y, way.x) * 57.29578f}));
}

}  // namespace engine
