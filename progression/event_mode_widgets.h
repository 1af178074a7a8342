#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

class Card;
class ItemIcon;
namespace TBL {
struct ITEMDATA;
}

// Shows a card from the deck of an event's computer opponent.
class EventModeCard : public Component {
 public:
  Ref<Card> card;
  Ref<Label> CardLevelText;
  Ref<ItemIcon> EventModeCardItemIcon;
  int SlotIndex = 0, CardID = 0, CardLevel = 0;

  void SetCard(int index, int id, int level);
  void Refresh();
};

// The reward for one level of an AI event. In each level, the player fights a computer opponent.
class EventModeRewardItem : public Component {
 public:
  Ref<ItemIcon> InertItemIcon;                           // shows the reward while the level is not cleared
  Ref<ItemIcon> ActiveItemIcon;                          // shows the reward while it can be taken
  Ref<ItemIcon> ReceivedItemIcon;                        // shows the reward after it was taken
  Ref<SceneObject> PrevGaugeObject, PrevGaugeFillImage;  // progress bar from the previous level
  Ref<SceneObject> GaugeObject, GaugeFillImage;          // progress bar to the next level
  Ref<SceneObject> OnImage, OffImage, AllClearImage;
  int LevelIndex = 0, EventModeLevelID = 0;
  bool EnableReceiveProcess = false;

  void SetRewardItemInfo(int index, int level_id);
  void Refresh();
  void OnClickReceive();
};

std::string EventRewardPicture(const TBL::ITEMDATA& item, int count);  // the name of the picture for this reward
// Shows the reward in this icon. If the reward is a card pack, the icon gets a tooltip.
void ShowEventReward(ItemIcon& icon, const TBL::ITEMDATA& item, int amount);
