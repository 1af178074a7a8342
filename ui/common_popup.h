#pragma once
#include "ui/ui_popup_base.h"

// The general dialog for questions and notices. They are queued and shown one at a time, so that a new one never
// replaces another just as the player taps.
class CommonPopup : public UIPopupBase {
 public:
  Ref<Label> Title, Msg;
  Ref<Button> btn_1_ok;                // of the layout with one button
  Ref<Button> btn_2_ok, btn_2_cancel;  // of the layout with two buttons
  Ref<Button> CloseBtn;
  Action<> Ok, Cancel;

  static void ShowCommonPopup(const std::string& title, const std::string& msg, const std::string& btnText1,
      const std::string& btnText2, Action<> ok, Action<> cancel);
  static void ShowCommonPopup(
      const std::string& title, const std::string& msg, const std::string& btnText1, Action<> ok, Action<> cancel);
  static void ShowCommonPopup(
      const std::string& title, const std::string& msg, const std::string& btnText1, Action<> ok, POPUP_TYPE type);
  static void ShowCommonPopup(const std::string& title, const std::string& msg);
  // A question that only its two buttons answer: it has no close button and ignores the Escape key, so that the player
  // gives nothing up by accident.
  static void ShowDecision(const std::string& title, const std::string& msg, const std::string& btnText1,
      const std::string& btnText2, Action<> ok, Action<> cancel);
  static void ShowNotice(const std::string& title, const std::string& msg);  // a notice with an OK button
  static void AskToQuit();
  static bool IsAsking();  // also true while a question closes or waits in the queue
  static void Withdraw();  // closes the open question, as its close button does
  // Called in each frame: shows the next question, or keeps the open one in front of other windows.
  static void UpdateQuestions();

  void SetPopup(const std::string& title, const std::string& msg, const std::string& btnText1,
      const std::string& btnText2, Action<> ok, Action<> cancel, bool closable = true);
  void SetPopup(
      const std::string& title, const std::string& msg, const std::string& btnText1, Action<> ok, Action<> cancel);
  void SetPopup(
      const std::string& title, const std::string& msg, const std::string& btnText1, Action<> ok, POPUP_TYPE type);
  void SetPopup(const std::string& title, const std::string& msg);

  void OnClick_OK() override;
  void OnClick_Cancel() override;
  void OnClick_Close() override;
  void ActiveFalse() override;
  void OnHidden() override { Ok = Cancel = nullptr; }

 private:
  void Fill(const std::string& title, const std::string& msg, int button_count);
};
