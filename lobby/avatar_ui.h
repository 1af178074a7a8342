#pragma once
#include "engine/animator.h"
#include "engine/widgets.h"
#include "ui/page_ui.h"

struct AvatarDataInfo;

// The animated avatar on the AvatarUI page.
class AvatarCharacter : public Component {
 public:
  Ref<Animator> animator;
  Ref<SceneObject> Bag;  // only visible during some animations
};

// The page that describes an avatar and plays its animations.
class AvatarUI : public PageUI {
 public:
  Ref<Dropdown> dropdown;
  Ref<Label> dropDownText, AvatarName, StoryText;
  Ref<SceneObject> CharacterPos;
  engine::AssetRef ObtainPrefab;     // template of a row that names a way to obtain the avatar
  Ref<SceneObject> ObtainTransform;  // parent of the rows made from ObtainPrefab
  List<Ref<Label>> ObtainList;       // the text of each row
  Ref<Picture> RatingIcon;
  Ref<SceneObject> CharacterInst;  // the object made from the avatar's template, a child of CharacterPos
  Shared<AvatarDataInfo> curInfo;
  Ref<AvatarCharacter> avatarCharacter;

  void SetAvatarUI(Shared<AvatarDataInfo> info);
  void DropDownMenu();
  void SelectAnimation(int index);
  void OnClickClose(Action<> callback = nullptr) override;

  void OnCreated() override;

 private:
  void ShowWaysToObtain(const List<std::string>& text_keys);
};

// The list of animations that the dropdown opens. It scrolls to the selected animation, and colours its name.
class AvatarDropBox : public Component {
 public:
  Ref<ScrollView> scroll;
  Ref<Dropdown> dropDown;
  Color SelectColor{1, 1, 1, 1};

  void OnStart() override;
};
