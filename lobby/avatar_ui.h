#pragma once
#include "engine/animator.h"
#include "engine/widgets.h"
#include "ui/page_ui.h"

struct AvatarDataInfo;

// The figure on the page below.
class AvatarCharacter : public Component {
 public:
  Ref<Animator> animator;
  Ref<SceneObject> Bag;
};

// All about an avatar, and what it can do.
class AvatarUI : public PageUI {
 public:
  Ref<Dropdown> dropdown;
  Ref<Label> dropDownText, AvatarName, StoryText;
  Ref<SceneObject> CharacterPos;
  engine::AssetRef ObtainPrefab;
  Ref<SceneObject> ObtainTransform;
  List<Ref<Label>> ObtainList;
  Ref<Picture> RatingIcon;
  Ref<SceneObject> CharacterInst;
  Shared<AvatarDataInfo> curInfo;
  Ref<AvatarCharacter> avatarCharacter;

  void SetAvatarUI(Shared<AvatarDataInfo> info);
  void DropDownMenu();
  void SelectAnimation(int id);
  void OnClickClose(Action<> CallBack = nullptr) override;

  void OnCreated() override;

 private:
  void ShowWaysToObtain(const List<std::string>& keys);
};

// On the open list of animations: it begins at the chosen one.
class AvatarDropBox : public Component {
 public:
  Ref<ScrollView> scroll;
  Ref<Dropdown> dropDown;
  Color SelectColor{1, 1, 1, 1};

  void OnStart() override;
};
