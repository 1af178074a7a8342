#include "lobby/matching_ui.h"

#include "core/tween.h"
#include "engine/format.h"
#include "lobby/lobby_bgm_sound.h"
#include "lobby/matching_packets.h"
#include "net/network_manager.h"
#include "ui/ui_manager.h"

COMPONENT(MatchingUI, Component) {
  FIELDS(NolloIntro_Object, IntroDescText, NolloIdle_Object, NolloOut_Object, TextOut_Object, CancelButton)
  OPTIONAL(WaitedText)
  CALLS(OnClickCancel)
}

static bool IsPlaying(const SceneObject& object, Ref<Motion> motion) {
  return object.active() && motion && motion->IsPlaying();
}
// Hides the object and shows it again, so that its component T starts its motion from the beginning. Returns this
// motion, or null if the object has no such component.
template <class T>
static Ref<Motion> RestartMotion(SceneObject& object) {
  object.SetActive(false);
  object.SetActive(true);
  const Ref tween = object.Get<T>();
  return tween ? tween->tw : nullptr;
}

// Called in the screen's first frame. If the matchmaking has already ended, the step is Close, and must not change to
// Start.
void MatchingUI::OnStart() {
  if (MatchingStep == MatchingUIStep::None) RefreshMatchingUI(MatchingUIStep::Start);
}

void MatchingUI::ShowMatchingUI(bool is_shown) {
  if (!is_shown) {
    RefreshMatchingUI(MatchingUIStep::Close);
    return;
  }
  SetObjectActive(true);
  MatchingStep = MatchingUIStep::None;
  RefreshMatchingUI(MatchingUIStep::Start);
}

void MatchingUI::RefreshMatchingUI(MatchingUIStep step) {
  if (step == MatchingUIStep::None || step == MatchingStep) return;
  MatchingStep = step;
  CancelButton->SetObjectActive(step != MatchingUIStep::Close);
  if (WaitedText) WaitedText->SetObjectActive(step != MatchingUIStep::Close);
  NolloIdle_Object->SetActive(step == MatchingUIStep::Idle);
  switch (step) {
    case MatchingUIStep::Start:
      start_time_ = engine::Clock::now;
      NolloIntroTweener = RestartMotion<TweenScale>(*NolloIntro_Object);
      IntroDescTweener = RestartMotion<TweenScale>(IntroDescText->object());
      NolloOut_Object->SetActive(false);
      TextOut_Object->SetActive(false);
      break;
    case MatchingUIStep::Idle: NolloIntro_Object->SetActive(false); break;
    case MatchingUIStep::Close:
      OnClosePlayLobbyBGM = Network().BattleMatchingID == 0 && Network().UniqueMapID == 0;  // true if no battle follows
      NolloIntro_Object->SetActive(false);
      IntroDescText->SetObjectActive(false);
      NolloCloseTweener = RestartMotion<TweenPosition>(*NolloOut_Object);
      TextCloseTweener = RestartMotion<TweenPosition>(*TextOut_Object);
      break;
    case MatchingUIStep::None: break;
  }
}

void MatchingUI::OnFrame() {
  if (WaitedText) {
    const int waited = static_cast<int>(engine::Clock::now - start_time_);
    WaitedText->text = engine::Format("{0:00}:{1:00}", waited / 60, waited % 60);
  }
  if (MatchingStep == MatchingUIStep::Start) {
    const bool is_appearing =
        IsPlaying(*NolloIntro_Object, NolloIntroTweener) || IsPlaying(IntroDescText->object(), IntroDescTweener);
    if (!is_appearing) RefreshMatchingUI(MatchingUIStep::Idle);
  } else if (MatchingStep == MatchingUIStep::Close) {
    const bool is_disappearing =
        IsPlaying(*NolloOut_Object, NolloCloseTweener) || IsPlaying(*TextOut_Object, TextCloseTweener);
    if (!is_disappearing) FinishClosing();
  }
}

void MatchingUI::FinishClosing() {
  MatchingStep = MatchingUIStep::None;
  if (std::exchange(OnClosePlayLobbyBGM, false)) LobbyBGMSound::EnsurePlaying();
  SetObjectActive(false);
  UI().DestroyMatchingWaitObject(CurrentMatchingBattleZoneType);
}

// If the lobby is hidden while this screen is closing, OnFrame isn't called any more. So the closing is finished here.
void MatchingUI::OnHidden() {
  if (MatchingStep == MatchingUIStep::Close) FinishClosing();
}

// Asks the server to end the matchmaking. The screen stays open until the server has answered.
void MatchingUI::OnClickCancel() { NetworkVeltrane::SendBattleMatchingExit(); }
