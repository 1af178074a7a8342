#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

struct AvatarDataInfo;

class AvatarCard : public Component {
 public:
  Ref<Picture> BG, AvatarImage, Frame;

  void SetCard(int AvatarID);
};

// An avatar of the deck editor.
class AvatarSlot : public Component {
 public:
  Ref<AvatarCard> card;
  Ref<Picture> Cover;
  Ref<SceneObject> SelectObjPos;  // where the menu opens
  Ref<SceneObject> UseObj;        // mark of the avatar in use
  Ref<Picture> NewCardMark;
  Ref<Button> button;
  Shared<AvatarDataInfo> info;

  void SetCard(Shared<AvatarDataInfo> _info);
  void Refresh();
  void RefreshNewMark();
};
