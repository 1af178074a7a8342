#pragma once
#include "engine/toggle.h"
#include "ui/ui_popup_base.h"

// Asks a new player to accept the terms of service before the game starts. The popup can only be closed by accepting
// them.
class ServiceTermsPopup : public UIPopupBase {
 public:
  List<Ref<Toggle>> Compulsory_TermsCheckBox;  // all of these must be ticked
  // Two boxes that may stay empty. The first allows notifications about events and seasons, the second allows
  // notifications at night.
  List<Ref<Toggle>> Select_TermsCheckBox;
  Ref<Button> StartButton;
  Ref<Picture> StartButtonDisableImage;
  Action<> FinishCallback;

  static Ref<ServiceTermsPopup> ShowServiceTermsPopup(Action<> after_finish_callback);
  void SetPopup(Action<> after_finish_callback);

  void OnClickCompulsoryCheckBox(int index);
  void OnClickSelectCheckBox(int) {}  // nothing to do, since OnClickStart reads the boxes
  void OnClickLinkButton(std::string url);
  void OnClickStart();
  void OnClickAllAgreeStart();

 private:
  void RefreshStartButtonState();
  void GameStartProcess(bool check_event_push, bool check_night_event);  // saves and sends the choices
  void Finish();
};
