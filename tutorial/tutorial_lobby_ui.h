#pragma once
#include "tutorial/tutorial_page.h"

enum class TutorialID;

// A page over the lobby, with the lobby tutorial and the guides to pages that the player opens for the first time. The
// pages below get no touches meanwhile: the player presses the frame around a button, and then this page presses it.
class TutorialLobbyUI : public TutorialPage {
 public:
  enum class eTutorialLobby { None, OpenCard, CardLevelUp, Mastery, LobbyEnd, PVPStart, PVPEnd, TutorialEnd };

  Ref<Button> SkipBtn;
  Ref<Label> BtnText;
  eTutorialLobby curTutorialStep{};
  Ref<Button> PopUpSkipBtn;
  Ref<Label> Tilte, Msg;  // texts of the popup that asks whether to skip

  Routine TouchCheckTweenerWait(Ref<Motion> typing);  // until the text is complete; a press completes it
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

  void StartGuide(const Guide& guide);
  void EndGuide(const Guide& guide);
  Routine ShowGuide(Guide guide);
  Routine Farewell();

  void SetSkip(const std::string& key_part, const std::string& button, const std::string& title,
      const std::string& text, void (TutorialLobbyUI::*skip)());
  void EnableAllPages() const;
  void ClosePage();

  Vector3 PositionOnPage(const SceneObject& widget, const Vector3& corner) const;
  void Highlight(const SceneObject& target);
  void PointAt(const SceneObject& target, Finger finger);
  void HideGuidance();
  void PlaceSpeechBox(bool below);
  // Shows a frame around the button (or around `target`), waits until the player presses it, then presses the button.
  Routine GuidePress(Ref<Button> button, Finger finger, Ref<SceneObject> target = nullptr);
  Routine WaitForPress(Ref<SceneObject> target, Finger finger);
  bool HasTimedOut() const;  // no page has opened since the last press, so the lesson goes on without it

  double last_press_time_ = 0;  // time of the last press, in seconds of engine::Clock::now
};
