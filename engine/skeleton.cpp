#include "engine/skeleton.h"

#include <fmt/format.h>

COMPONENT(engine::Skeleton, Component) { FIELDS(asset, animations, skins, animation, skin) }

namespace engine {

void Skeleton::OnCreated() {
  if (!asset.empty()) ReadFieldsFromAnimationAsset(*this, asset);
  if (!skin.empty()) SetSkin(skin);
  if (animation.empty()) return;
  const Animation* initial = animations.Find(animation);
  SetAnimation(animation, initial && initial->loop);
}

void Skeleton::SetAnimation(const std::string& name, bool loop) {
  const Animation* found = animations.Find(name);
  if (!found) throw std::runtime_error(fmt::format("{} has no animation {}", object().name, name));
  animation = name;
  playing_ = true;
  player_.Play(object(), *found, loop);
}

void Skeleton::SetSkin(const std::string& name) {
  const StringMap<std::string>* found = skins.Find(name);
  if (!found) throw std::runtime_error(fmt::format("{} has no skin {}", object().name, name));
  skin = name;
  const auto set_sprites = [this](const StringMap<std::string>& sprites, StringMap<std::string>* replaced) {
    for (const auto& [path, sprite] : sprites) {
      const Ref part = object().Find(path);
      const Ref picture = part ? part->Get<Picture>() : nullptr;
      if (!picture) throw std::runtime_error(fmt::format("{} has no picture {}", object().name, path));
      if (replaced) replaced->emplace_back(path, picture->sprite);
      picture->sprite = sprite;
    }
  };
  set_sprites(std::exchange(replaced_sprites_, {}), nullptr);  // restores the sprites that the previous skin replaced
  set_sprites(*found, &replaced_sprites_);
}

void Skeleton::SetToSetupPose() { player_.ShowRestPose(); }

void Skeleton::OnAnimate() {
  const std::string name = animation;  // a copy, since a listener may start another animation
  const bool ended = player_.Advance(elapsed(), [&](const AnimationEvent& event) { EventFired(event.name, name); });
  if (ended && std::exchange(playing_, false)) Completed(name);
}

}  // namespace engine
