#include "tutorial/tutorial_lobby_ui.h"

#include <fmt/format.h>

#include "account/user_info_manager.h"
#include "app/scene_change_manager.h"
#include "engine/input.h"
#include "lobby/lobby_character.h"
#include "lobby/panel_holder.h"
#include "tables/text_tables.h"
#include "ui/ui_button_sound.h"
#include "ui/ui_manager.h"

COMPONENT(TutorialLobbyUI, TutorialPage) {
  FIELDS(SkipBtn, BtnText, PopUpSkipBtn, Tilte, Msg)
  CALLS(OnClickSkip, OnClickSkipCancel)
}

// ---- skipping and closing ----

void TutorialLobbyUI::SetUpSkipping(const std::string& button_key, const std::string& title_key,
    const std::string& question_key, void (TutorialLobbyUI::*skip)()) {
  BtnText->text = TBL::Text(button_key);
  Tilte->text = TBL::Text(title_key);
  Msg->text = TBL::Text(question_key);
  ReplaceClickAction(*PopUpSkipBtn, {this, [this, skip] { (this->*skip)(); }});
}

void TutorialLobbyUI::OnClickClose(Action<>) {
  if (SkipBtn->object().active()) OnClickSkip();
}

// Removes this page from the stack even if it is not on top, since pages that the tutorial has opened may lie above it.
void TutorialLobbyUI::ClosePage() {
  std::erase(pageStack, Ref<PageUI>(this));
  SkipPopup->SetActive(false);
  SetObjectActive(false);
}

// Makes the lobby and its pages react to touches again.
void TutorialLobbyUI::EnableAllPages() const {
  for (const Ref<Canvas>& canvas : {UI().LobbyUICanvas, UI().AvatarCanvas, UI().CardPackOpenCanvas,
           UI().cardLevelUpUICanvas, UI().MasteryUICanvas, UI().MazeUICanvas, UI().CooperationUICanvas})
    if (canvas) canvas->touchable = true;
}

// ---- frame, finger and speech box ----

// Converts a world position on the widget's canvas to a position on this page, which may be on another canvas.
Vector3 TutorialLobbyUI::PositionOnPage(const SceneObject& widget, const Vector3& world_point) const {
  return LocalPoint(
      object(), object().GetInParent<Canvas>()->ToWorld(widget.GetInParent<Canvas>()->ToScreen(world_point)));
}

void TutorialLobbyUI::ShowFrame(const SceneObject& target) {
  const auto corners = target.rectangle()->Corners();
  const Vector3 low = PositionOnPage(target, corners[0]), high = PositionOnPage(target, corners[2]);
  SceneObject& frame = UITargetTingImage->object();
  frame.position = (low + high) * 0.5f;
  frame.rectangle()->sizeDelta = FrameSize({high.x - low.x, high.y - low.y});
  frame.SetActive(true);
}

void TutorialLobbyUI::PointAt(const SceneObject& target, Finger finger) {
  const auto corners = target.rectangle()->Corners();
  const Vector3 across = corners[3] - corners[0], up = corners[1] - corners[0];
  FingerTouch->position = PositionOnPage(
      target, (corners[0] + corners[2]) * 0.5f - (finger == Finger::Sideways ? across : up) * FingerOffset);
  switch (finger) {
    case Finger::Upright: FingerTouch->rotation = Vector3(); break;
    case Finger::Mirrored: FingerTouch->rotation = Vector3{0, 180, 0}; break;
    case Finger::Sideways: FingerTouch->rotation = Vector3{0, 0, -90}; break;
  }
  FingerTouch->SetActive(true);
}

void TutorialLobbyUI::HideGuidance() {
  FingerTouch->SetActive(false);
  UITargetTingImage->SetObjectActive(false);
}

void TutorialLobbyUI::PlaceSpeechBox(BoxPlace place) {
  constexpr float TopY = 470, BottomY = -680;
  NolloBox->position = Vector3{0, place == BoxPlace::Bottom ? BottomY : TopY, 0};
}

// Shows a frame and a finger at the target until the player has pressed the frame.
Routine TutorialLobbyUI::WaitForPress(Ref<SceneObject> target, Finger finger) {
  while (!target->Shown()) co_await NextFrame{};
  bClickAction = false;
  while (!bClickAction) {  // repeated, since the target may still move while its window opens
    ShowFrame(*target);
    PointAt(*target, finger);
    co_await NextFrame{};
  }
  last_press_time_ = engine::Clock::now;
  HideGuidance();
  NolloBox->SetActive(false);
}

bool TutorialLobbyUI::IsLastPressLongAgo() const {
  constexpr double Timeout = 15;  // seconds
  return engine::Clock::now - last_press_time_ > Timeout;
}

Routine TutorialLobbyUI::GuidePress(Ref<Button> button, Finger finger, Ref<SceneObject> target) {
  co_await WaitForPress(target ? target : Ref(&button->object()), finger);
  button->Click();
}

Routine TutorialLobbyUI::TouchCheckTweenerWait(Ref<Motion> typing) {
  while (typing) {
    co_await NextFrame{};
    if (typing && HasPressedToContinue()) typing->Complete();
  }
}

// ---- the lobby tutorial ----

void TutorialLobbyUI::LobbyTutorialSart() {
  StopRoutines();
  dec->text = "";
  curTutorialStep = eTutorialLobby::None;
  if (User().CheckTutorial(TutorialID::EndTutorial)) {
    ClosePage();
    return;
  }
  HideGuidance();
  NolloBox->SetActive(false);
  SetUpSkipping(
      "Button_SkipTutorial", "Popup_SkipTutorial_Title", "Popup_SkipLessons_Info", &TutorialLobbyUI::TutorialSkip);
  UI().LobbyUICanvas->touchable = false;
  if (UI().AvatarCanvas) UI().AvatarCanvas->touchable = false;
  if (!User().CheckTutorial(TutorialID::LobbyEnd) && !User().CheckTutorial(TutorialID::SkipTutorial)) {
    NextStep();
    return;
  }
  // Players who have skipped the first battle, or have already begun the lobby tutorial, only see its last two texts.
  // LobbyEnd is set when the first lesson begins.
  StartRoutine(TutorialEnd());
  curTutorialStep = eTutorialLobby::PVPStart;
}

void TutorialLobbyUI::NextStep() {
  curTutorialStep = static_cast<eTutorialLobby>(static_cast<int>(curTutorialStep) + 1);
  switch (curTutorialStep) {
    case eTutorialLobby::OpenCard: StartRoutine(Step_1()); break;
    case eTutorialLobby::CardLevelUp: StartRoutine(Step_2()); break;
    case eTutorialLobby::Mastery: StartRoutine(Step_3()); break;
    case eTutorialLobby::LobbyEnd: StartRoutine(Step_4()); break;
    case eTutorialLobby::PVPStart: StartRoutine(Step_5()); break;
    default: break;
  }
}

void TutorialLobbyUI::TutorialSkip() {
  StopRoutines();
  SkipPopup->SetActive(false);
  StartRoutine(TutorialEnd());
}

Routine TutorialLobbyUI::TutorialEnd() {
  User().SetTutorialStep(TutorialID::EndTutorial);
  SkipBtn->SetObjectActive(false);
  HideGuidance();
  PlaceSpeechBox(BoxPlace::Top);
  co_await SayFarewellAndEnablePages();
  UI().IsTutorial = false;
  // This step is already set. The server gets the same steps again, which changes nothing.
  User().SetTutorialStep(TutorialID::EndTutorial);
  ClosePage();
}

Routine TutorialLobbyUI::SayFarewellAndEnablePages() {
  while (SceneChangeManager::Instance().IsLoading()) co_await NextFrame{};
  // The player presses the screen to continue the text. A card pack that is being opened must ignore these presses.
  if (UI().CardPackOpenCanvas) UI().CardPackOpenCanvas->touchable = false;
  co_await SayLines({39, 40});
  NolloBox->SetActive(false);
  HideGuidance();
  EnableAllPages();
  const Ref<SceneObject> character = UI().LobbyUIPanelHolder->LobbyCharacter;
  if (!character) co_return;
  if (const auto face = character->GetInChildren<LobbyCharacter>()->Face) face->touchable = true;
}

// ---- the guides ----

struct TutorialLobbyUI::Guide {
  TutorialID seen_flag;  // set in the account when the guide was shown or skipped
  Ref<Canvas> UIManager::* page;
  const char* key_format;  // format of the texts' keys: "Tutorial_Info{:04}" gives "Tutorial_Info0041" for 41
  int first_number, last_number;
  bool sets_flag_before_last_text;  // if true, players who quit during the last text don't see the guide again
  void (TutorialLobbyUI::*close)();
};

const TutorialLobbyUI::Guide TutorialLobbyUI::MazeGuide{.seen_flag = TutorialID::MazeUIComplete,
    .page = &UIManager::MazeUICanvas,
    .key_format = "Tutorial_Info{:04}",
    .first_number = 41,
    .last_number = 50,
    .sets_flag_before_last_text = true,
    .close = &TutorialLobbyUI::SkipMazeUI};
const TutorialLobbyUI::Guide TutorialLobbyUI::CoopGuide{.seen_flag = TutorialID::CoopUIComplete,
    .page = &UIManager::CooperationUICanvas,
    .key_format = "Tutorial_Info{:04}",
    .first_number = 51,
    .last_number = 60,
    .sets_flag_before_last_text = true,
    .close = &TutorialLobbyUI::SkipCoopUI};
const TutorialLobbyUI::Guide TutorialLobbyUI::EventGuide{.seen_flag = TutorialID::EventModeUIComplete,
    .page = &UIManager::LobbyUICanvas,
    .key_format = "EventMode_Info{:03}",
    .first_number = 1,
    .last_number = 5,
    .sets_flag_before_last_text = false,
    .close = &TutorialLobbyUI::SkipEventModeUI};

void TutorialLobbyUI::StartMazeUI() {
  if (UI().MazeUI) StartGuide(MazeGuide);
}
void TutorialLobbyUI::StartCoopUI() {
  if (UI().CooperationModeUI) StartGuide(CoopGuide);
}
void TutorialLobbyUI::StartEventModeUI() {
  if (UI().LobbyEventModePanel) StartGuide(EventGuide);
}

void TutorialLobbyUI::SkipMazeUI() {
  EndGuide(MazeGuide);
  UI().currentUI = CurrentUIType::Maze;
}
void TutorialLobbyUI::SkipCoopUI() { EndGuide(CoopGuide); }
void TutorialLobbyUI::SkipEventModeUI() { EndGuide(EventGuide); }

void TutorialLobbyUI::StartGuide(const Guide& guide) {
  StopRoutines();
  EnableAllPages();  // if another guide was interrupted, its page still ignores touches
  NolloBox->SetActive(false);
  PlaceSpeechBox(BoxPlace::Bottom);
  SetUpSkipping("Button_SkipGuide", "Popup_SkipGuide_Title", "Popup_SkipGuide_Info", guide.close);
  (UI().*guide.page)->touchable = false;
  StartRoutine(ShowGuide(guide));
}

Routine TutorialLobbyUI::ShowGuide(Guide guide) {
  co_await Seconds{1};
  SkipBtn->SetObjectActive(true);
  HideGuidance();
  for (int number = guide.first_number; number <= guide.last_number; ++number) {
    if (guide.sets_flag_before_last_text && number == guide.last_number) User().SetTutorialStep(guide.seen_flag);
    co_await Say(fmt::format(fmt::runtime(guide.key_format), number));
  }
  if (!guide.sets_flag_before_last_text) User().SetTutorialStep(guide.seen_flag);
  // `close` sets the flag once more, which changes nothing.
  (this->*guide.close)();
}

void TutorialLobbyUI::EndGuide(const Guide& guide) {
  StopRoutines();
  User().SetTutorialStep(guide.seen_flag);
  EnableAllPages();
  ClosePage();
}
