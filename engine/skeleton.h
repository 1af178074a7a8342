#pragma once
// Animated figures that are composed of pictures.
#include "engine/animation.h"

namespace engine {

// The objects below it are the bones, and carry the pictures. The template holds the figure's pose, and this component,
// or the asset that it names, the animations. One animation plays at a time.
//   {"animation": "wait", "animations": {"wait": {"loop": true, "parts": {"Body/Arm": {…}}},
//                                        "play": {…, "events": [{"time": 1.2, "name": "end"}]}},
//    "skins": {"Bag_00": {"Body": "Bags/wooden"}}}
class Skeleton : public Component {
 public:
  std::string asset;
  StringMap<Animation> animations;
  StringMap<StringMap<std::string>> skins;  // each skin lists sprites by the paths of the pictures
  std::string animation, skin;              // those with which it begins

  Event<std::string, std::string> EventFired;  // called with an event's name, and its animation
  Event<std::string> Completed;                // called at the end of an animation that doesn't loop

  void SetAnimation(const std::string& name, bool loop);  // plays it from the start
  void SetSkin(const std::string& name);                  // pictures that the skin leaves out look as in the template
  void SetToSetupPose();                                  // shows the template's pose until the animation goes on

  void OnCreated() override;
  void OnAnimate() override;

 private:
  AnimationPlayer player_;
  bool playing_ = false;
  StringMap<std::string> replaced_sprites_;  // the template's sprites that the skin replaces
};

}  // namespace engine

using engine::Skeleton;
