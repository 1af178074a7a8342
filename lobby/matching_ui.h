#pragma once
#include "engine/engine.h"
#include "engine/motion.h"
#include "engine/widgets.h"
#include "protocol/enums.h"

enum class MatchingUIStep { None, Start, Idle, Close };

// The screen that the lobby shows while the server looks for another player. Nollo, the game's mascot, appears in the
// step Start, waits in the step Idle, and leaves in the step Close.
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
  bool OnClosePlayLobbyBGM = false;  // whether the lobby's music resumes after this screen; false if a battle follows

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
