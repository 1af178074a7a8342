#pragma once
#include "ui/tooltip.h"

// Shows a monster's name and description.
class MonsterTooltip : public Tooltip {
 public:
  Ref<Label> monsterName, monsterDec;

  using Tooltip::SetToolTip;
  void SetToolTip(int id, Vector3 position, SpriteAlignment pivot) override;
};

// A picture of a monster. Not used at present: the screens show monsters with ItemIcon.
class MonsterIcon : public Component {
 public:
  Ref<Picture> monsterImage;
  Ref<SceneObject> emptyObj;
  bool isToolTip = false;  // true from a press on the icon until the next press anywhere
  Ref<Picture> TestImage;

  void Enter() { isToolTip = true; }
  void SetMonsterInfo() {}

  void OnFrame() override;
};
