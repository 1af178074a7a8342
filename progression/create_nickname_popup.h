#pragma once
#include "ui/ui_popup_base.h"

// Asks a new player for his name. Nothing else in the game happens before.
class CreateNicknamePopup : public UIPopupBase {
 public:
  Ref<TextInput> input;
  Ref<Label> dec;  // Nollo's welcome
  Ref<Button> btn;
  Ref<SceneObject> obj;     // all there is to see
  bool SendPacket = false;  // a name is on its way, or its refusal was not read yet

  static Ref<CreateNicknamePopup> ShowCreateNicknamePopup();
  void SetPopup();

  void InputText() { btn->interactable = CheckNickNameLength(input->text()); }
  static bool CheckNickNameLength(const std::string& text);
  static bool CheckingSpecialText(const std::string& text);

  void OnClickCreateNickname();
  void CreateSendNickName();
  void CreateCompleteNickName();
  void CreateFail();

  Routine TouchCheckTweener(Ref<Motion> tweener);  // a press finishes the welcome

  void OnStart() override;

 private:
  Ref<Running> awaited_;
};
