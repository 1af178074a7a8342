#pragma once
#include "engine/engine.h"
#include "engine/motion.h"
#include "engine/widgets.h"
#include "protocol/enums.h"

enum class MatchingUIStep { None, Start, Idle, Close };

// What the player sees in the lobby while the server looks for another player.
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
  Ref<Label> WaitedText;  // minutes and seconds since the start
  MatchingUIStep MatchingStep = MatchingUIStep::None;
  BattleZoneType CurrentMatchingBattleZoneType{};
  bool OnClosePlayLobbyBGM = false;  // true if no battle follows

  BattleZoneType MatchingBattleZoneType() const { return CurrentMatchingBattleZoneType; }
  void MatchingBattleZoneType(BattleZoneType type) { CurrentMatchingBattleZoneType = type; }

  void ShowMatchingUI(bool bShow);
  void RefreshMatchingUI(MatchingUIStep eStep);
  void OnClickCancel();

  void OnStart() override;
  void OnFrame() override;
  void OnHidden() override;

 private:
  double since_ = 0;

  void Close();
};
