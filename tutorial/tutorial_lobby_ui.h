#pragma once
#include "tutorial/tutorial_page.h"

enum class TutorialID;

// Lies over the lobby: its tutorial, and the guides of screens that a player opens for the first time. What lies below
// takes no touches meanwhile; the player presses the frame around a control, and the control is pressed for him.
class TutorialLobbyUI : public TutorialPage {
 public:
  enum class eTutorialLobby { None, OpenCard, CardLevelUp, Mastery, LobbyEnd, PVPStart, PVPEnd, TutorialEnd };

  Ref<Button> SkipBtn;
  Ref<Label> BtnText;
  eTutorialLobby curTutorialStep{};  // how many were begun
  Ref<Button> PopUpSkipBtn;
  Ref<Label> Tilte, Msg;  // of the popup

  Routine TouchCheckTweenerWait(Ref<Motion> typing);  // until all is said, or a press finishes it
  void OnClickSkip() { SkipPopup->SetActive(!SkipPopup->active()); }
  void OnClickSkipCancel() { SkipPopup->SetActive(false); }
  void OnClickClose(Action<> CallBack = nullptr) override;  // asks whether to skip

  // ---- the lobby tutorial; its lessons are in lobby_lessons.cpp ----
  void LobbyTutorialSart();
  void NextStep();
  void TutorialSkip();
  Routine Step_1();
  Routine Step_2();
  Routine Step_3();
  Routine Step_4();
  Routine Step_5();
  Routine TutorialEnd();

  // ---- the guides ----
  void StartMazeUI();
  void StartCoopUI();
  void StartEventModeUI();
  void SkipMazeUI();
  void SkipCoopUI();
  void SkipEventModeUI();

 private:
  struct Guide;
  static const Guide MazeGuide, CoopGuide, EventGuide;
  enum class Finger { Upright, Mirrored, Sideways };

  void Begin(const Guide& guide);
  void End(const Guide& guide);
  Routine Tell(Guide guide);
  Routine Farewell();

  void SetSkip(const std::string& what, const std::string& button, const std::string& title, const std::string& text,
      void (TutorialLobbyUI::*skip)());
  void LetTouchAll() const;
  void Leave();

  Vector3 PlaceOf(const SceneObject& widget, const Vector3& corner) const;
  void Light(const SceneObject& target);
  void PointAt(const SceneObject& target, Finger finger);
  void HideGuidance();
  void SpeakBelow(bool below);
  Routine Press(Ref<Button> button, Finger finger, Ref<SceneObject> lit = nullptr);
  Routine PressFrame(Ref<SceneObject> lit, Finger finger);
  bool IsUnanswered() const;  // what was pressed last; the lesson goes on without it

  double pressed_ = 0;  // when, in seconds of game time
};
