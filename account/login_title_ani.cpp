#include "account/login_title_ani.h"

#include "account/login.h"
#include "engine/skeleton.h"

COMPONENT(LoginTitleAni, Component) {
  FIELDS(StartAnimationName, LoopAnimationName)
  OPTIONAL(LoginInstance)
}

void LoginTitleAni::OnCreated() {
  state_ = object().Get<Skeleton>();
  if (state_)
    state_->Happened.Add({this, [this](std::string event, std::string animation) { HandleEvent(event, animation); }});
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
