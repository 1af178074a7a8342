#pragma once
#include "engine/engine.h"
#include "engine/motion.h"
#include "engine/widgets.h"
#include "protocol/enums.h"

enum class MatchingUIStep { None, Start, Idle, Close };

// The waiting screen in the lobby, which is shown while the server looks for another player. Nollo is the mascot, which
// appears, waits and leaves with the steps of the screen.
class MatchingUI : public Component {
 public:
  Ref<SceneObject> NolloIntro_Object;
  Ref<Motion> NolloIntroTweener;
  Ref<Label> IntroDescText;
  Ref<Motion> IntroDescTweener;
  Ref<SceneObject> NolloIdle_Object;
  Ref<SceneObject> NolloOut_Object;
  Ref<Motion> NolloCloseTweener;
  Ref<SceneObject> TextOut_Object;
  Ref<Motion> TextCloseTweener;
  Ref<Button> CancelButton;
  Ref<Label> WaitedText;  // time since this screen appeared, in minutes and seconds
  MatchingUIStep MatchingStep = MatchingUIStep::None;
  BattleZoneType CurrentMatchingBattleZoneType{};
  bool OnClosePlayLobbyBGM = false;  // true: the lobby's music resumes after the closing, since no battle follows

  BattleZoneType MatchingBattleZoneType() const { return CurrentMatchingBattleZoneType; }
  void MatchingBattleZoneType(BattleZoneType type) { CurrentMatchingBattleZoneType = type; }

  void ShowMatchingUI(bool is_shown);
  void RefreshMatchingUI(MatchingUIStep step);
  void OnClickCancel();

  void OnStart() override;
  void OnFrame() override;
  void OnHidden() override;

 private:
  double start_time_ = 0;  // when this screen appeared, in seconds of game time

  void FinishClosing();
};
