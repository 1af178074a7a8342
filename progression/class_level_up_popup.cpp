#include "progression/class_level_up_popup.h"

#include "ui/window_opener.h"

COMPONENT(ClassLevelUpPopup, UIPopupBase) {}

Ref<ClassLevelUpPopup> ClassLevelUpPopup::ShowClassLevelUpPopup(int) {
  return ShowWindow<ClassLevelUpPopup>("ClassLevelUpPopup");
}
