#include "lobby/profile_popup.h"

#include "ui/window_opener.h"

COMPONENT(ProfilePopup, UIPopupBase) {}

Ref<ProfilePopup> ProfilePopup::ShowProfilePopup(Shared<ProfileDataInfo>) {
  return ShowWindow<ProfilePopup>("ProfilePopup");
}
