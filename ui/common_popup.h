#pragma once
#include "ui/ui_popup_base.h"

// The general question or notice. It asks one after the other: none takes the place of another under the finger.
class CommonPopup : public UIPopupBase {
 public:
  Ref<Label> Title, Msg;
  Ref<Button> btn_1_ok;                // of the layout with one button
  Ref<Button> btn_2_ok, btn_2_cancel;  // of the layout with two
  Ref<Button> CloseBtn;
  Action<> Ok, Cancel;

  static void ShowCommonPopup(const std::string& title, const std::string& msg, const std::string& btnText1,
      const std::string& btnText2, Action<> ok, Action<> cancel);
  static void ShowCommonPopup(
      const std::string& title, const std::string& msg, const std::string& btnText1, Action<> ok, Action<> cancel);
  static void ShowCommonPopup(
      const std::string& title, const std::string& msg, const std::string& btnText1, Action<> ok, POPUP_TYPE type);
  static void ShowCommonPopup(const std::string& title, const std::string& msg);
  // Only its two buttons answer: nobody loses anything by closing it, or with the Escape key.
  static void ShowDecision(const std::string& title, const std::string& msg, const std::string& btnText1,
      const std::string& btnText2, Action<> ok, Action<> cancel);
  static void Tell(const std::string& title, const std::string& msg);  // with a button to agree
  static void AskToQuit();
  static bool IsAsking();  // also while a question closes or waits
  static void Withdraw();  // the question that is open, with the answer no
  static void AskNext();   // unless a question is open, or a scene loads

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
  void Fill(const std::string& title, const std::string& msg, int buttons);
};
