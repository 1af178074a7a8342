#pragma once
// Figures made of pictures that hang on each other.
#include "engine/animation.h"

namespace engine {

// The objects below it are its bones, and the pictures on them what is seen: a template holds the figure as it stands,
// and this component, or an asset that it names, how it moves. One animation plays at a time.
//   {"animation": "wait", "animations": {"wait": {"loop": true, "parts": {"Body/Arm": {…}}},
//                                        "play": {…, "events": [{"time": 1.2, "name": "end"}]}},
//    "skins": {"Bag_00": {"Body": "Bags/wooden"}}}
class Skeleton : public Component {
 public:
  std::string asset;
  Members<Animation> animations;
  Members<Members<std::string>> skins;  // the sprites of pictures, by their paths
  std::string animation, skin;          // with which it begins

  Event<std::string, std::string> Happened;  // an event, and the animation it belongs to
  Event<std::string> Completed;              // an animation that does not loop

  void SetAnimation(const std::string& name, bool loop);  // from its start
  void SetSkin(const std::string& name);                  // what it does not name looks as in the template
  void SetToSetupPose();                                  // until the animation goes on

  void OnCreated() override;
  void OnAnimate() override;

 private:
  AnimationPlayer player_;
  bool playing_ = false;
  Members<std::string> plain_;  // the template's sprites in place of the skin's
};

}  // namespace engine

using engine::Skeleton;
