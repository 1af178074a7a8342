#pragma once
#include "engine/toggle.h"
#include "ui/ui_popup_base.h"

// Asks a new player to accept the terms of service before the game starts. The popup can only be closed by accepting
// them.
class ServiceTermsPopup : public UIPopupBase {
 public:
  List<Ref<Toggle>> Compulsory_TermsCheckBox;  // all of these must be ticked
  List<Ref<Toggle>> Select_TermsCheckBox;      // optional: notifications about events, notifications at night
  Ref<Button> StartButton;
  Ref<Picture> StartButtonDisableImage;
  Action<> FinishCallback;

  static Ref<ServiceTermsPopup> ShowServiceTermsPopup(Action<> AfterFinishCallback);
  void SetPopup(Action<> AfterFinishCallback);

  void OnClickCompulsoryCheckBox(int Index);
  void OnClickSelectCheckBox(int) {}  // OnClickStart reads the boxes
  void OnClickLinkButton(std::string URL);
  void OnClickStart();
  void OnClickAllAgreeStart();

 private:
  void RefreshStartButtonState();
  void GameStartProcess(bool CheckEventPush, bool CheckNightEvent);
  void Finish();
};
