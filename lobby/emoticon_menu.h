#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

class BattleUI;
class EmoticonAni;

// The player's emoticons in a battle. The next one waits until the last has been seen.
class EmoticonMenu : public Component {
 public:
  Ref<BattleUI> battleUI;
  Ref<SceneObject> EmoticonMenuBG, EmoticonMenuBGEvent;  // behind it, and what catches presses beside it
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
