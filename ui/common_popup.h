#pragma once
#include "ui/ui_popup_base.h"

// A popup with a question or a notice for the player. Only one CommonPopup is open at a time. Further ones wait in a
// queue.
class CommonPopup : public UIPopupBase {
 public:
  Ref<Label> Title, Msg;
  Ref<Button> btn_1_ok;                // visible if the popup has one button
  Ref<Button> btn_2_ok, btn_2_cancel;  // visible if the popup has two buttons
  Ref<Button> CloseBtn;
  Action<> Ok, Cancel;  // Cancel also runs if the close button or the Escape key closes the popup

  // Shows a popup with two buttons. All popups of ShowCommonPopup also have a close button.
  static void ShowCommonPopup(const std::string& title, const std::string& message, const std::string& ok_text,
      const std::string& cancel_text, Action<> ok, Action<> cancel);
  // Shows a popup with one button. `cancel` runs if the player closes the popup without pressing this button.
  static void ShowCommonPopup(
      const std::string& title, const std::string& message, const std::string& ok_text, Action<> ok, Action<> cancel);
  // Shows a popup with one button. `type` is always POPUP_TYPE::Common.
  static void ShowCommonPopup(
      const std::string& title, const std::string& message, const std::string& ok_text, Action<> ok, POPUP_TYPE type);
  // Shows a popup that the player can only close.
  static void ShowCommonPopup(const std::string& title, const std::string& message);
  // Asks a question that the player can only answer with the two buttons: there is no close button, and the Escape key
  // has no effect. For offers that must not be declined by accident.
  static void ShowDecision(const std::string& title, const std::string& message, const std::string& ok_text,
      const std::string& cancel_text, Action<> ok, Action<> cancel);
  // Shows a notice with an OK button. Does nothing if the same notice is already open.
  static void ShowNotice(const std::string& title, const std::string& message);
  static void AskToQuit();
  static bool IsOpenOrQueued();  // whether a CommonPopup is open, closing or waiting
  static void CloseOpenPopup();  // like a press on the close button; does nothing if there is no such button
  // Called in each frame. Opens the next popup of the queue, or keeps the open one in front of other windows.
  static void UpdateQueue();

  void SetPopup(const std::string& title, const std::string& message, const std::string& ok_text,
      const std::string& cancel_text, Action<> ok, Action<> cancel, bool closable = true);
  void SetPopup(
      const std::string& title, const std::string& message, const std::string& ok_text, Action<> ok, Action<> cancel);
  void SetPopup(
      const std::string& title, const std::string& message, const std::string& ok_text, Action<> ok, POPUP_TYPE type);
  void SetPopup(const std::string& title, const std::string& message);

  void OnClick_OK() override;
  void OnClick_Cancel() override;
  void OnClick_Close() override;
  void ActiveFalse() override;
  void OnHidden() override { Ok = Cancel = nullptr; }

 private:
  void Fill(const std::string& title, const std::string& message, int button_count);
};
