#pragma once
#include "engine/engine.h"

class Login;

namespace engine {
class Skeleton;
}

// Animates the game's title: plays StartAnimationName once, and then repeats LoopAnimationName.
class LoginTitleAni : public Component {
 public:
  Ref<Login> LoginInstance;  // notified when StartAnimationName has ended; empty in the download screen
  std::string StartAnimationName, LoopAnimationName;

  void SetAnimation(const std::string& title_animation_name);

  void OnCreated() override;
  // Chooses the skin again, since the language may have changed while the screen was hidden.
  void OnShown() override { UseSkinOfLanguage(); }
  // When OnShown is called for the first time, Login has not set the language yet. So the skin is chosen again here.
  void OnStart() override { UseSkinOfLanguage(); }

 private:
  void UseSkinOfLanguage();
  void HandleEvent(const std::string& event, const std::string& animation);

  Ref<engine::Skeleton> skeleton_;
};
