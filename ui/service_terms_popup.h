#pragma once
#include "engine/toggle.h"
#include "ui/ui_popup_base.h"

// The terms that a new player accepts before the game starts. It can't be closed without an answer.
class ServiceTermsPopup : public UIPopupBase {
 public:
  List<Ref<Toggle>> Compulsory_TermsCheckBox;  // all of these must be ticked
  List<Ref<Toggle>> Select_TermsCheckBox;      // optional: notices of events, notices at night
  Ref<Button> StartButton;
  Ref<Picture> StartButtonDisableImage;
  Action<> FinishCallback;

  static Ref<ServiceTermsPopup> ShowServiceTermsPopup(Action<> AfterFinishCallback);
  void SetPopup(Action<> AfterFinishCallback);

  void OnClickCompulsoryCheckBox(int Index);
  void OnClickSelectCheckBox(int) {}  // read by OnClickStart
  void OnClickLinkButton(std::string URL);
  void OnClickStart();
  void OnClickAllAgreeStart();

 private:
  void RefreshStartButtonState();
  void GameStartProcess(bool CheckEventPush, bool CheckNightEvent);
  void Finish();
};
