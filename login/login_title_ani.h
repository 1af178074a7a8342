#pragma once
#include "engine/engine.h"

class Login;

namespace engine {
class Skeleton;
}

// Animates the game's title: plays StartAnimationName once, and then repeats LoopAnimationName during the login.
class LoginTitleAni : public Component {
 public:
  Ref<Login> LoginInstance;
  std::string StartAnimationName, LoopAnimationName;

  void SetAnimation(const std::string& TitleAnimationName);

  void OnCreated() override;
  void OnStart() override;

 private:
  void HandleEvent(const std::string& event, const std::string& animation);

  Ref<engine::Skeleton> skeleton_;
};
