#pragma once
#include "engine/animator.h"
#include "engine/widgets.h"
#include "ui/page_ui.h"

struct AvatarDataInfo;

// The avatar's figure on the AvatarUI page.
class AvatarCharacter : public Component {
 public:
  Ref<Animator> animator;
  Ref<SceneObject> Bag;
};

// The page that describes an avatar and plays its animations.
class AvatarUI : public PageUI {
 public:
  Ref<Dropdown> dropdown;
  Ref<Label> dropDownText, AvatarName, StoryText;
  Ref<SceneObject> CharacterPos;
  engine::AssetRef ObtainPrefab;  // template of a row in ObtainTransform
  Ref<SceneObject> ObtainTransform;
  List<Ref<Label>> ObtainList;  // ways to obtain the avatar
  Ref<Picture> RatingIcon;
  Ref<SceneObject> CharacterInst;  // the avatar's figure, created at CharacterPos
  Shared<AvatarDataInfo> curInfo;
  Ref<AvatarCharacter> avatarCharacter;

  void SetAvatarUI(Shared<AvatarDataInfo> info);
  void DropDownMenu();
  void SelectAnimation(int index);
  void OnClickClose(Action<> CallBack = nullptr) override;

  void OnCreated() override;

 private:
  void ShowWaysToObtain(const List<std::string>& text_keys);
};

// The opened list of the dropdown for animations. It scrolls to the selected animation and colours its name.
class AvatarDropBox : public Component {
 public:
  Ref<ScrollView> scroll;
  Ref<Dropdown> dropDown;
  Color SelectColor{1, 1, 1, 1};

  void OnStart() override;
};
