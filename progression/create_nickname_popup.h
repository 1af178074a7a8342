#pragma once
#include "ui/ui_popup_base.h"

// Asks new players for their name before the first battle.
class CreateNicknamePopup : public UIPopupBase {
 public:
  Ref<TextInput> input;
  Ref<Label> dec;  // welcome text
  Ref<Button> btn;
  Ref<SceneObject> obj;     // parent of all visible parts
  bool SendPacket = false;  // true while the server checks a name, and while the server's refusal is shown

  static Ref<CreateNicknamePopup> ShowCreateNicknamePopup();
  void SetPopup();

  void InputText() { btn->interactable = CheckNickNameLength(input->TextWithComposition()); }
  static bool CheckNickNameLength(const std::string& text);  // false for a wrong length or forbidden characters
  static bool CheckingSpecialText(const std::string& text);  // true if the text contains a forbidden character

  void OnClickCreateNickname();
  void CreateSendNickName();
  void CreateCompleteNickName();
  void CreateFail();

  // Shows the rest of the welcome text at once when the player presses the screen.
  Routine TouchCheckTweener(Ref<Motion> tweener);

  void OnStart() override;
  // Updates the button in each frame, because the text field reports a change only when a Korean syllable is complete.
  void OnFrame() override { InputText(); }

 private:
  Ref<RunningRoutine> answer_timeout_;
};
