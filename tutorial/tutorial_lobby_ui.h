#pragma once
#include "tutorial/tutorial_page.h"

class NewCardInfoPopup;
enum class TutorialID;

// Shows the lobby tutorial, and guides to the maze, co-op and event pages when the player first opens them. The pages
// behind the tutorial ignore touches. If the player must press a button there, a frame appears around the button. A
// touch on the frame then presses the button.
class TutorialLobbyUI : public TutorialPage {
 public:
  enum class eTutorialLobby { None, OpenCard, CardLevelUp, Mastery, LobbyEnd, PVPStart, PVPEnd, TutorialEnd };

  Ref<Button> SkipBtn;
  Ref<Label> BtnText;
  eTutorialLobby curTutorialStep{};
  Ref<Button> PopUpSkipBtn;
  Ref<Label> Tilte, Msg;  // title and text of SkipPopup

  // Waits until the animation `typing` has shown the whole text. If the player presses the screen, the rest of the text
  // appears at once.
  Routine TouchCheckTweenerWait(Ref<Motion> typing);
  void OnClickSkip() { SkipPopup->SetActive(!SkipPopup->active()); }
  void OnClickSkipCancel() { SkipPopup->SetActive(false); }
  // Opens or closes SkipPopup instead of closing this page. Does nothing while SkipBtn is hidden.
  void OnClickClose(Action<> callback = nullptr) override;

  // ---- the lobby tutorial; Step_1 to Step_5 are its lessons, see lobby_lessons.cpp ----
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
  enum class BoxPlace : bool { Top, Bottom };  // the part of the screen in which the speech box is

  void StartGuide(const Guide& guide);
  void EndGuide(const Guide& guide);
  Routine ShowGuide(Guide guide);
  Routine SayFarewellAndEnablePages();

  // ---- parts of Step_2; `info` is the window that explains a card ----
  Routine TeachCardLevels(Ref<NewCardInfoPopup> info);
  Routine TeachStarsAndRoles(Ref<NewCardInfoPopup> info);

  // Sets the texts of SkipBtn and SkipPopup. `skip` is called if the player confirms in SkipPopup.
  void SetUpSkipping(const std::string& button_key, const std::string& title_key, const std::string& question_key,
      void (TutorialLobbyUI::*skip)());
  void EnableAllPages() const;
  void ClosePage();

  Vector3 PositionOnPage(const SceneObject& widget, const Vector3& world_point) const;
  void ShowFrame(const SceneObject& target);
  void PointAt(const SceneObject& target, Finger finger);
  void HideGuidance();
  void PlaceSpeechBox(BoxPlace place);
  // Shows a frame around the button or, if given, around `target`. Presses the button when the player presses the
  // frame.
  Routine GuidePress(Ref<Button> button, Finger finger, Ref<SceneObject> target = nullptr);
  Routine WaitForPress(Ref<SceneObject> target, Finger finger);
  // Returns whether the player's last press on a frame was more than 15 seconds ago. If so, a lesson stops waiting
  // for the page that this press should have opened.
  bool IsLastPressLongAgo() const;

  double last_press_time_ = 0;  // the value of engine::Clock::now when the player last pressed a frame
};
