#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

struct AvatarDataInfo;

// The picture of an avatar, in a frame that shows how rare the avatar is.
class AvatarCard : public Component {
 public:
  Ref<Picture> BG, AvatarImage, Frame;

  void SetCard(int avatar_id);
};

// An avatar in the list of the deck editor.
class AvatarSlot : public Component {
 public:
  Ref<AvatarCard> card;
  Ref<Picture> Cover;             // darkens an avatar that is in use or that the player doesn't have
  Ref<SceneObject> SelectObjPos;  // where the deck editor opens the menu for this avatar
  Ref<SceneObject> UseObj;        // a mark, shown only if the avatar is in use
  Ref<Picture> NewCardMark;
  Ref<Button> button;
  Shared<AvatarDataInfo> info;

  void SetCard(Shared<AvatarDataInfo> avatar);
  void Refresh();
  void RefreshNewMark();
};
