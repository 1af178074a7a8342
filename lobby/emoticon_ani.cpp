#include "lobby/emoticon_ani.h"

#include "core/coroutine_ex.h"
#include "core/sound_manager.h"

COMPONENT(EmoticonAni, Component) {
  FIELDS(HaveAnimationName, HaveRegistryAnimationName, NotHaveAnimationName, PlayAnimationName, GestureAnimationName,
      SoundID)
  OPTIONAL(EventObject)
  CALLS(OnEmoticonClick)
}

// The position and the scale must be set here, since the emoticon may be drawn before OnStart.
void EmoticonAni::OnCreated() {
  if (!object().Get<Skeleton>()) return;
  object().position = Vector3{0, -110, 0};
  object().scale = Vector3{0.5f, 0.5f, 1};
}

// Starts the animation that was requested before OnStart. Play only starts in battles, where an emoticon is created in
// order to be played at once.
void EmoticonAni::OnStart() {
  skeleton = object().Get<Skeleton>();
  if (!skeleton) return;
  skeleton->EventFired.Add({this, [this](const std::string& event, const std::string&) { HandleEvent(event); }});
  if (EventObject) EventObject->SetActive(EnableProcessClickEvent);
  if (OnStartAnimationState == EmoticonAnimationState::Wait) SetAnimation(EmoticonAnimationState::Wait);
  if (OnStartAnimationState == EmoticonAnimationState::Play && CurEmoticonPlayType == EmoticonPlayType::InGame)
    SetPlay();
}

void EmoticonAni::SetAnimationNowOrInOnStart(EmoticonAnimationState state) {
  if (skeleton)
    SetAnimation(state);
  else
    OnStartAnimationState = state;
}

void EmoticonAni::SetPlay() {
  FinishPlay = false;
  SetAnimationNowOrInOnStart(EmoticonAnimationState::Play);
  // Before OnStart, there is no skeleton. OnStart then calls this function again, and the sound begins with the
  // animation.
  if (skeleton && SoundID > 0) Sounds().PlaySound(SoundID);
}

void EmoticonAni::Refresh() { SetAnimationNowOrInOnStart(EmoticonAnimationState::Wait); }

void EmoticonAni::SetStop() {
  Refresh();
  IsLoopPlay = false;
  LoopPlayIntervalTime = 0;
}

void EmoticonAni::SetRegistryWait(bool shown_as_used) {
  ShowRegistry = shown_as_used;
  SetAnimation(EmoticonAnimationState::Wait);
}

void EmoticonAni::SetLoopPlay(float interval) {
  IsLoopPlay = true;
  LoopPlayIntervalTime = interval;
  SetPlay();
}

void EmoticonAni::ShowInShop() {
  CurEmoticonPlayType = EmoticonPlayType::Shop;
  Refresh();
}

void EmoticonAni::PlayInShop() {
  static constexpr float Interval = 1.5f;  // seconds
  if (CurEmoticonAnimationState == EmoticonAnimationState::Wait && !IsLoopPlay) SetLoopPlay(Interval);
}

const std::string& EmoticonAni::IdleAnimation() const {
  if (CurEmoticonPlayType != EmoticonPlayType::Lobby) return HaveAnimationName;
  if (!info->IsHaved) return NotHaveAnimationName;
  return info->IsUsed && ShowRegistry ? HaveRegistryAnimationName : HaveAnimationName;
}

const std::string& EmoticonAni::PlayingAnimation() const {
  const bool in_lobby = CurEmoticonPlayType == EmoticonPlayType::Lobby;
  return in_lobby && !GestureAnimationName.empty() ? GestureAnimationName : PlayAnimationName;
}

void EmoticonAni::SetAnimation(EmoticonAnimationState state) {
  if (!skeleton || (CurEmoticonPlayType == EmoticonPlayType::Lobby && !info)) return;
  if (state == EmoticonAnimationState::Play)
    skeleton->SetAnimation(PlayingAnimation(), /*loop=*/false);
  else
    skeleton->SetAnimation(IdleAnimation(), /*loop=*/true);
  OnStartAnimationState = EmoticonAnimationState::None;
  CurEmoticonAnimationState = state;
}

void EmoticonAni::HandleEvent(const std::string& event) {
  if (event != "end") return;
  if (CurEmoticonPlayType != EmoticonPlayType::InGame) SetAnimation(EmoticonAnimationState::Wait);
  FinishPlay = true;
  if (!IsLoopPlay) return;
  if (LoopPlayIntervalTime <= 0) {
    SetPlay();
    return;
  }
  CoroutineEx::StartWaitThenCallback(*this, LoopPlayIntervalTime, {this, [this] {
    if (IsLoopPlay) SetPlay();
  }});
}

void EmoticonAni::SetClickEventCallback(int emoticon_id, Action<int> callback) {
  EmoticonID = emoticon_id;
  ClickEventAction = std::move(callback);
  EnableProcessClickEvent = true;
}

void EmoticonAni::OnEmoticonClick() { ClickEventAction(EmoticonID); }
