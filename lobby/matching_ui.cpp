#include "lobby/matching_ui.h"

#include "core/tween.h"
#include "engine/format.h"
#include "lobby/lobby_bgm_sound.h"
#include "lobby/matching_packets.h"
#include "net/network_manager.h"
#include "ui/ui_manager.h"

using NetworkVeltrane::C2S_Matching_Exit;

COMPONENT(MatchingUI, Component) {
  FIELDS(NolloIntro_Object, IntroDescText, NolloIdle_Object, NolloOut_Object, TextOut_Object, CancelButton)
  OPTIONAL(WaitedText)
  CALLS(OnClickCancel)
}

static bool Plays(const SceneObject& object, Ref<Motion> motion) {
  return object.active() && motion && motion->IsPlaying();
}
// Hides and shows an object, and returns the motion with which it appears.
template <class T>
static Ref<Motion> Appear(SceneObject& object) {
  object.SetActive(false);
  object.SetActive(true);
  const Ref tween = object.Get<T>();
  return tween ? tween->tw : nullptr;
}

// Begins here, where the motions of the parts exist. If a match was found at once, the screen is closing already.
void MatchingUI::OnStart() {
  if (MatchingStep == MatchingUIStep::None) RefreshMatchingUI(MatchingUIStep::Start);
}

void MatchingUI::ShowMatchingUI(bool bShow) {
  if (!bShow) return RefreshMatchingUI(MatchingUIStep::Close);
  SetObjectActive(true);
  MatchingStep = MatchingUIStep::None;
  RefreshMatchingUI(MatchingUIStep::Start);
}

void MatchingUI::RefreshMatchingUI(MatchingUIStep eStep) {
  if (eStep == MatchingUIStep::None || eStep == MatchingStep) return;
  MatchingStep = eStep;
  CancelButton->SetObjectActive(eStep != MatchingUIStep::Close);
  if (WaitedText) WaitedText->SetObjectActive(eStep != MatchingUIStep::Close);
  NolloIdle_Object->SetActive(eStep == MatchingUIStep::Idle);
  switch (eStep) {
    case MatchingUIStep::Start:
      since_ = engine::Clock::now;
      NolloIntroTweener = Appear<TweenScale>(*NolloIntro_Object);
      IntroDescTweener = Appear<TweenScale>(IntroDescText->object());
      NolloOut_Object->SetActive(false);
      TextOut_Object->SetActive(false);
      break;
    case MatchingUIStep::Idle: NolloIntro_Object->SetActive(false); break;
    case MatchingUIStep::Close:
      OnClosePlayLobbyBGM = Network().BattleMatchingID == 0 && Network().UniqueMapID == 0;
      NolloIntro_Object->SetActive(false);
      IntroDescText->SetObjectActive(false);
      NolloCloseTweener = Appear<TweenPosition>(*NolloOut_Object);
      TextCloseTweener = Appear<TweenPosition>(*TextOut_Object);
      break;
    case MatchingUIStep::None: break;
  }
}

void MatchingUI::OnFrame() {
  if (WaitedText) {
    const int waited = static_cast<int>(engine::Clock::now - since_);
    WaitedText->text = engine::Format("{0:00}:{1:00}", waited / 60, waited % 60);
  }
  if (MatchingStep == MatchingUIStep::Start) {
    if (Plays(*NolloIntro_Object, NolloIntroTweener) || Plays(IntroDescText->object(), IntroDescTweener)) return;
    RefreshMatchingUI(MatchingUIStep::Idle);
  } else if (MatchingStep == MatchingUIStep::Close) {
    if (Plays(*NolloOut_Object, NolloCloseTweener) || Plays(*TextOut_Object, TextCloseTweener)) return;
    Close();
  }
}

void MatchingUI::Close() {
  MatchingStep = MatchingUIStep::None;
  if (std::exchange(OnClosePlayLobbyBGM, false)) LobbyBGMSound::Resume();
  SetObjectActive(false);
  UI().DestroyMatchingWaitObject(CurrentMatchingBattleZoneType);
}

// The page from which the matchmaking was started may hide this screen before it has finished closing.
void MatchingUI::OnHidden() {
  if (MatchingStep == MatchingUIStep::Close) Close();
}

// Nothing changes until the server agrees.
void MatchingUI::OnClickCancel() {
  if (Network().PassGate<C2S_Matching_Exit>()) NetworkVeltrane::SendBattleMatchingExit();
}
