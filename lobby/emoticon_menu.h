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
  Ref<SceneObject> EmoticonMenuBG;
  Ref<SceneObject> EmoticonMenuBGEvent;  // invisible button that covers the screen behind the menu, and closes the menu
  Ref<SceneObject> EmoticonMenuUI;
  Ref<Picture> EmoticonUse_On, EmoticonUse_Off;
  Ref<SceneObject> Emoticons;  // parent of the emoticons in the menu
  List<Ref<EmoticonAni>> EmoticonList;

  void RefreshEmoticonUI();
  void OnEmoticonClick(int emoticon_id);
  void OnClickEmoticonMenuOpenToggle();
  void RefreshEmoticonUseImage(bool is_enabled);
  void SetEmoticonMenuUI(bool is_open);
  // Switches emoticons off or on. While they are off, the player can neither send nor see any.
  void OnClickEmoticonMenuUsedToggle();
};
