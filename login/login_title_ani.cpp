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
  state_ = object().Get<Skeleton>();
  if (state_)
    state_->EventFired.Add({this, [this](std::string event, std::string animation) { HandleEvent(event, animation); }});
}

// The title contains the game's name as a picture, one for each language.
void LoginTitleAni::OnStart() {
  const std::string language(engine::NameOf(VeltraneApp::Instance().UseLanguageType));
  if (state_ && state_->skins.Find(language)) state_->SetSkin(language);
}

void LoginTitleAni::SetAnimation(const std::string& TitleAnimationName) {
  if (state_ && !TitleAnimationName.empty())
    state_->SetAnimation(TitleAnimationName, TitleAnimationName == LoopAnimationName);
}

void LoginTitleAni::HandleEvent(const std::string& event, const std::string& animation) {
  if (event != "end" || animation != StartAnimationName) return;
  SetAnimation(LoopAnimationName);
  LoginInstance->LoginTitleStartComplete = true;
}
