#pragma once
#include <unordered_map>

#include "engine/animator.h"
#include "engine/engine.h"
#include "engine/widgets.h"

// The player's avatar in the lobby. It answers when its face is touched, and holds the bag that is being unlocked.
class LobbyCharacter : public Component {
 public:
  int FaceTouchSoundID = 0;
  Ref<Animator> animator;
  Ref<Graphic> Face;                                                         // answers touches
  std::unordered_map<std::string, Ref<SceneObject>> LobbyCardPackPrefabDic;  // by asset path
  Ref<SceneObject> CardPackBoxDummy;                                         // where bags are held
  Ref<SceneObject> CardPackObj;                                              // the one that is
  bool activeGetBag = false;
  int slotIndex = -1;                           // whose bag was taken last
  List<std::string> Base_Trigger, Bag_Trigger;  // what touches do in turn, without and with a bag
  int triggerIndex = 0;
  bool isMatching = false, isDrag = false;

  void OnClickFace();
  void StartCardPack(int slotIndex);
  void SetCardPack(int slotIndex, bool changeCardPack);
  void ReleaseCardPack();
  void SetMatchingAnimation(bool IsStartMatching);
  // Drags move the lobby's pages, as if the avatar weren't there.
  void OnBeginDrag(engine::PointerEvent event);
  void OnDrag(engine::PointerEvent event);
  void OnEndDrag(engine::PointerEvent event);

  void OnCreated() override;
  void OnShown() override;

 private:
  Ref<SceneObject> BagOf(int slot_index);
  void Take(int slot_index, const char* trigger);
};
