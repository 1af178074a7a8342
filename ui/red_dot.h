#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

enum class RedDotType {
  None,
  Quest,
  Mail,
  Hamburger,
  LobbyMenu_Deck_New,
  LobbyMenu_Deck_MasteryPoint,
  LobbyMenu_Deck_Levelup,
  DeckPage_CardTab_New,
  DeckPage_EmoticonTab_New,
  DeckPage_AvatarTab_New,
  SeasonPass,
  ClassProgress,
  GameNews,
  LobbyMenu_Shop_New,
  LobbyMenu_Shop_Free,
  GuideMission,
  InviteFriend,
};

// A badge on a button or tab. It tells the player that something new or a reward can be found there. The Refs can be
// empty, because most badges don't have all parts.
class RedDot : public Component {
 public:
  Ref<Picture> redotImage, RewardBG;
  Ref<Label> RewardRecvText;
  Ref<Picture> RewardItemBG, RewardItemIcon;
  RedDotType type = RedDotType::None;
  Ref<Label> CountText;
  Ref<SceneObject> NewDot;  // a plain mark; while it is shown, all other parts are hidden
  int CountValue = 0;

  void UpdateRedDot(bool is_active, int count, int reward_item_id);
  void UpdateNewDot();

 private:
  void ShowCount(bool shown);
  void ShowReward(bool shown);
};
