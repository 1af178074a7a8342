#include "lobby/nickname_change_popup.h"

#include "ui/window_opener.h"

COMPONENT(NickNameChangePopup, UIPopupBase) {}

Ref<NickNameChangePopup> NickNameChangePopup::ShowNickNameChangePopup() {
  return ShowWindow<NickNameChangePopup>("NickNameChangePopup");
}
