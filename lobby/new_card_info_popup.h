#pragma once
#include "ui/ui_popup_base.h"

class ItemIcon;

class NewCardInfoPopup : public UIPopupBase {
 public:
  Ref<Button> LevelupOnBtn, StarUpBtn, CloseBtn;
  Ref<SceneObject> TutorialObj;  // what a star more brings
  Ref<ItemIcon> Card_ClassType;
};
