#pragma once
#include "engine/engine.h"

class Login;

namespace engine {
class Skeleton;
}

// Animates the game's title: plays StartAnimationName once, and then repeats LoopAnimationName.
class LoginTitleAni : public Component {
 public:
  Ref<Login> LoginInstance;  // waits for the end of StartAnimationName; empty in the download screen
  std::string StartAnimationName, LoopAnimationName;

  void SetAnimation(const std::string& TitleAnimationName);

  void OnCreated() override;
  void OnShown() override { UseSkinOfLanguage(); }  // the language may have changed since the screen was last shown
  void OnStart() override { UseSkinOfLanguage(); }  // Login finds out the language after the scene has appeared

 private:
  void UseSkinOfLanguage();
  void HandleEvent(const std::string& event, const std::string& animation);

  Ref<engine::Skeleton> skeleton_;
};
