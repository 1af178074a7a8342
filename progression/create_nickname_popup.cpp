#include "progression/create_nickname_popup.h"

#include "ui/window_opener.h"

COMPONENT(CreateNicknamePopup, UIPopupBase) {}

Ref<CreateNicknamePopup> CreateNicknamePopup::ShowCreateNicknamePopup() {
  return ShowWindow<CreateNicknamePopup>("CreateNicknamePopup");
}
