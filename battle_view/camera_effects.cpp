#include "battle_view/camera_effects.h"

#include <algorithm>
#include <cmath>

#include "engine/camera.h"
#include "engine/random.h"

COMPONENT(RandomCameraColor, Component) {}
COMPONENT(ScanEffectThreshold, Component) { FIELDS(scaneEffectMat) }

void RandomCameraColor::OnStart() {
  const float hue = engine::Random::Range(0.f, 1.f), saturation = engine::Random::Range(0.5f, 0.7f),
              value = engine::Random::Range(0.7f, 0.8f);
  const auto part = [&](float start) {  // the value of one colour channel
    const float at = std::fmod(start + hue * 6, 6.f);
    return value * (1 - saturation * std::clamp(std::min(at, 4 - at), 0.f, 1.f));
  };
  if (Camera* camera = Camera::Main()) camera->background = Color{part(5), part(3), part(1), 1};
}
