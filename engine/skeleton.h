#pragma once
#include "engine/animation.h"

namespace engine {

// Animates a drawing that consists of several pictures, such as a body and its arms. The pictures are on the objects
// below this component's object. In a JSON template, the component's fields are, for example:
//   {"animation": "wait", "animations": {"wait": {"loop": true, "parts": {"Body/Arm": {…}}},
//                                        "play": {…, "events": [{"time": 1.2, "name": "end"}]}},
//    "skins": {"Bag_00": {"Body": "Bags/wooden"}}}
class Skeleton : public Component {
 public:
  std::string asset;  // path of the asset with the animations and skins; empty if the template itself contains them
  StringMap<Animation> animations;
  StringMap<StringMap<std::string>> skins;  // each skin maps paths of picture objects to sprites
  std::string animation, skin;  // names of the current animation and skin; the template sets the initial ones

  Event<std::string, std::string> EventFired;  // called with the names of the event and of its animation
  Event<std::string> Completed;                // called at the end of an animation that doesn't loop

  void SetAnimation(const std::string& name, bool loop);  // plays it from the start
  void SetSkin(const std::string& name);  // pictures without a sprite in the skin get the template's sprite
  void SetToSetupPose();  // shows the template's pose until the next frame, in which the animation continues

  void OnCreated() override;
  void OnAnimate() override;

 private:
  AnimationPlayer player_;
  bool playing_ = false;                     // false when the animation has ended
  StringMap<std::string> replaced_sprites_;  // the original sprites of the pictures that the skin changes, by path
};

}  // namespace engine

using engine::Skeleton;
