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
  Ref<Picture> LockIcon;                                 // shown while the pass reward is locked
  Ref<SceneObject> ReceiveComplete;                      // shown after the pass reward was taken
  Ref<SceneObject> ReceiveObj;                           // shown while the pass reward can be taken
  Ref<SceneObject> FreeReceiveComplete, FreeReceiveObj;  // the same two objects for the free reward
  Shared<const TBL::SEASONPASSDATA> data;
  // The name of the pass reward if SeasonPassUI announces this reward in a banner; otherwise empty.
  std::string dataText;
  bool isReceiveFree = false;  // the free reward was taken
  bool isReceive = false;      // the pass reward was taken
  bool isOn = false;           // the player has reached the tier
  bool isTicketOn = false;     // the player owns the season pass

  void SetSeasonPassItem(Shared<const TBL::SEASONPASSDATA> info_data);
  void Refresh();

  void OnClickFreeReward() { Claim(*FreeReceiveObj, *freeItem, false); }
  void OnClickReward() { Claim(*ReceiveObj, *passItem, true); }

 private:
  // Requests the reward if `ready_mark` is visible. Otherwise, opens the tooltip of `icon`.
  void Claim(const SceneObject& ready_mark, ItemIcon& icon, bool paid);
};

// The gold box below the last tier. After the player has completed all tiers, it turns further points into gold.
class SeasonPassItemGoldBox : public Component {
 public:
  Ref<SceneObject> Notice;   // shown until the player has completed the last tier
  Ref<SceneObject> GoldBox;  // shown after the player has completed the last tier
  Ref<Picture> Gauge, GoldBoxImage;
  Ref<Label> ReceivedGold;  // the gold that the player has taken in this season
  Ref<Label> ReceiveGold;   // the gold that the player can take now
  Ref<Button> ReceiveBtn;

  void SetGoldBox();
  Vector3 GetGoldBoxPos() const;

  void OnClickReceiveGoldBox();
};
