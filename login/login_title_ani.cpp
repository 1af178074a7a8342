#include "login/login_title_ani.h"

#include "app/veltrane_app.h"
#include "engine/format.h"
#include "engine/skeleton.h"
#include "login/login.h"

COMPONENT(LoginTitleAni, Component) {
  FIELDS(StartAnimationName, LoopAnimationName)
  OPTIONAL(LoginInstance)
}

void LoginTitleAni::OnCreated() {
  skeleton_ = object().Get<Skeleton>();
  if (skeleton_)
    skeleton_->EventFired.Add(
        {this, [this](std::string event, std::string animation) { HandleEvent(event, animation); }});
}

// Shows the game's name in the player's language, if the title has a skin for this language.
void LoginTitleAni::UseSkinOfLanguage() {
  const std::string language(engine::NameOf(VeltraneApp::Instance().UseLanguageType));
  if (skeleton_ && skeleton_->skins.Find(language)) skeleton_->SetSkin(language);
}

void LoginTitleAni::SetAnimation(const std::string& title_animation_name) {
  if (skeleton_ && !title_animation_name.empty())
    skeleton_->SetAnimation(title_animation_name, title_animation_name == LoopAnimationName);
}

void LoginTitleAni::HandleEvent(const std::string& event, const std::string& animation) {
  if (event != "end" || animation != StartAnimationName) return;
  SetAnimation(LoopAnimationName);
  if (LoginInstance) LoginInstance->LoginTitleStartComplete = true;
}
