#include "ui/touch_effect.h"

#include "engine/input.h"

COMPONENT(TouchEffect, Component) { OPTIONAL(TouchEffectObj, camera) }

static constexpr int CopyCount = 10;
static constexpr float Depth = 20;  // z coordinate of the effect in the world

void TouchEffect::OnStart() {
  for (int i = 0; i < CopyCount; ++i) {
    SceneObject& copy = engine::Instantiate(*TouchEffectObj, object());
    copy.SetActive(false);
    engine::SetWorldPlacement(copy, engine::WorldPlacement(*TouchEffectObj));
    TouchEffectList.push_back(&copy);
  }
  touchEffectIndex = 0;
}

void TouchEffect::OnFrame() {
  if (!engine::Input::PressedThisFrame()) return;
  const Ref<SceneObject> effect = TouchEffectList[touchEffectIndex];
  touchEffectIndex = (touchEffectIndex + 1) % CopyCount;
  effect->SetActive(false);  // so that showing it again restarts it
  // Without a camera, world positions are screen positions.
  const Vector2 pointer = engine::Input::Position();
  const Vector3 touched = camera ? camera->ToWorld(pointer, 0) : Vector3{pointer.x, pointer.y, 0};
  engine::SetWorldPosition(*effect, {touched.x, touched.y, Depth});
  effect->SetActive(true);
}
