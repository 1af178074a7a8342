#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

class BattleUI;
class EmoticonAni;

// The menu of the player's emoticons in a battle. The player can only use an emoticon when the previous one has
// finished.
class EmoticonMenu : public Component {
 public:
  Ref<BattleUI> battleUI;
  Ref<SceneObject> EmoticonMenuBG, EmoticonMenuBGEvent;  // the background, and the area that receives presses beside it
  Ref<SceneObject> EmoticonMenuUI;
  Ref<Picture> EmoticonUse_On, EmoticonUse_Off;
  Ref<SceneObject> Emoticons;
  List<Ref<EmoticonAni>> EmoticonList;

  void RefreshEmoticonUI();
  void OnEmoticonClick(int EmoticonID);
  void OnClickEmoticonMenuOpenToggle();
  void RefreshEmoticonUseImage(bool bUse);
  void SetEmoticonMenuUI(bool Open);
  void OnClickEmoticonMenuUsedToggle();
};
