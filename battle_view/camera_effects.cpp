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
  // Converts the HSV colour to RGB. The offset selects the channel: 5 for red, 3 for green, 1 for blue.
  const auto channel = [&](float offset) {
    const float sector = std::fmod(offset + hue * 6, 6.f);
    return value * (1 - saturation * std::clamp(std::min(sector, 4 - sector), 0.f, 1.f));
  };
  if (Camera* camera = Camera::Main()) camera->background = Color{channel(5), channel(3), channel(1), 1};
}
