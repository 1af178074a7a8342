#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"
#include "tables/progress_tables.h"

class ItemIcon;

// A tier of the season pass with its two rewards: a free one for all players, and one for owners of the pass.
class SeasonPassItem : public Component {
 public:
  Ref<Picture> seasonPassIcon, PassItemImage;
  Ref<ItemIcon> passItem, freeItem;
  Ref<Picture> LockIcon;                                 // covers the pass reward while it is locked
  Ref<SceneObject> ReceiveComplete, ReceiveObj;          // shown if the pass reward was taken, or can be taken
  Ref<SceneObject> FreeReceiveComplete, FreeReceiveObj;  // the same for the free reward
  Shared<const TBL::SEASONPASSDATA> data;
  std::string dataText;        // the name of the pass reward if it is highlighted, otherwise empty
  bool isReceiveFree = false;  // the free reward was taken
  bool isReceive = false;      // the pass reward was taken
  bool isOn = false;           // the player has reached the tier
  bool isTicketOn = false;     // the player owns the season pass

  void SetSeasonPassItem(Shared<const TBL::SEASONPASSDATA> infoData);
  void Refresh();

  void OnClickFreeReward() { Claim(*FreeReceiveObj, *freeItem, false); }
  void OnClickReward() { Claim(*ReceiveObj, *passItem, true); }

 private:
  // Requests the reward if `ready_mark` is shown.
  void Claim(const SceneObject& ready_mark, ItemIcon& icon, bool paid);
};

// The box below the last tier. After the player has completed all tiers, it turns further points into gold.
class SeasonPassItemGoldBox : public Component {
 public:
  Ref<SceneObject> Notice, GoldBox;  // shown before and after the player has completed the last tier
  Ref<Picture> Gauge, GoldBoxImage;
  Ref<Label> ReceivedGold, ReceiveGold;  // the gold taken in this season, and the gold that can be taken now
  Ref<Button> ReceiveBtn;

  void SetGoldBox();
  Vector3 GetGoldBoxPos() const;

  void OnClickReceiveGoldBox();
};
