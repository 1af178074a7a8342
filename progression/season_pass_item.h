#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"
#include "tables/progress_tables.h"

class ItemIcon;

// A tier of the season pass with its two rewards.
class SeasonPassItem : public Component {
 public:
  Ref<Picture> seasonPassIcon, PassItemImage;
  Ref<ItemIcon> passItem, freeItem;
  Ref<Picture> LockIcon;                         // covers the pass reward while it is locked
  Ref<SceneObject> ReceiveComplete, ReceiveObj;  // for the pass reward: taken, can be taken
  Ref<SceneObject> FreeReceiveComplete, FreeReceiveObj;
  Shared<const TBL::SEASONPASSDATA> data;
  std::string dataText;                           // name of the pass reward if it is highlighted, else empty
  bool isReceiveFree = false, isReceive = false;  // the reward was taken
  bool isOn = false;                              // the tier is reached
  bool isTicketOn = false;                        // the pass is owned

  void SetSeasonPassItem(Shared<const TBL::SEASONPASSDATA> infoData);
  void Refresh();

  void OnClickFreeReward() { Claim(*FreeReceiveObj, *freeItem, false); }
  void OnClickReward() { Claim(*ReceiveObj, *passItem, true); }

 private:
  void Claim(const SceneObject& ready, ItemIcon& icon, bool paid);  // if `ready` is hidden, shows the icon's tooltip
};

// The box after the last tier, where further points turn into gold.
class SeasonPassItemGoldBox : public Component {
 public:
  Ref<SceneObject> Notice, GoldBox;  // shown before and after the last tier is full
  Ref<Picture> Gauge, GoldBoxImage;
  Ref<Label> ReceivedGold, ReceiveGold;  // taken in this season, and to be taken now
  Ref<Button> ReceiveBtn;

  void SetGoldBox();
  Vector3 GetGoldBoxPos() const;

  void OnClickReceiveGoldBox();
};
