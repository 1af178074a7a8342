#pragma once
#include "ui/ui_popup_base.h"

// Asks new players for their name, before they see anything else of the game.
class CreateNicknamePopup : public UIPopupBase {
 public:
  Ref<TextInput> input;
  Ref<Label> dec;  // Nollo's welcome
  Ref<Button> btn;
  Ref<SceneObject> obj;     // parent of everything visible
  bool SendPacket = false;  // a request is pending, or its error message is open

  static Ref<CreateNicknamePopup> ShowCreateNicknamePopup();
  void SetPopup();

  void InputText() { btn->interactable = CheckNickNameLength(input->text()); }
  static bool CheckNickNameLength(const std::string& text);
  static bool CheckingSpecialText(const std::string& text);  // true if it contains a forbidden character

  void OnClickCreateNickname();
  void CreateSendNickName();
  void CreateCompleteNickName();
  void CreateFail();

  Routine TouchCheckTweener(Ref<Motion> tweener);  // a press shows the whole welcome text at once

  void OnStart() override;

 private:
  Ref<Running> answer_timeout_;
};
