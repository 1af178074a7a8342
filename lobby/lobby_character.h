#pragma once
#include <unordered_map>

#include "engine/animator.h"
#include "engine/engine.h"
#include "engine/widgets.h"

// The player's avatar in the lobby. The avatar reacts when its face is touched, and holds the card pack that is being
// unlocked.
class LobbyCharacter : public Component {
 public:
  int FaceTouchSoundID = 0;
  Ref<Animator> animator;
  Ref<Graphic> Face;                                                         // receives touches
  std::unordered_map<std::string, Ref<SceneObject>> LobbyCardPackPrefabDic;  // created packs; the keys are asset paths
  Ref<SceneObject> CardPackBoxDummy;                                         // where the avatar holds a pack
  Ref<SceneObject> CardPackObj;  // the pack that the avatar holds; null if there is none
  bool activeGetBag = false;     // the avatar holds a pack
  int slotIndex = -1;            // slot of the pack that the avatar holds or last held
  // Each time the player touches the avatar's face, the next animation of one of these lists is played.
  List<std::string> Base_Trigger;  // while the avatar holds no pack
  List<std::string> Bag_Trigger;   // while the avatar holds a pack
  int triggerIndex = 0;            // index of the animation that the next touch plays
  bool isMatching = false, isDrag = false;

  void OnClickFace();
  void StartCardPack(int slot_index);  // shows the avatar with the pack of this slot in its hands
  // Plays the animation in which the avatar takes the pack of this slot. `replaces_pack` is true if the avatar already
  // holds another pack.
  void SetCardPack(int slot_index, bool replaces_pack);
  void ReleaseCardPack();
  void SetMatchingAnimation(bool is_matching);
  // Drags on the avatar are passed on to PanelHolder, which turns the pages of the lobby.
  void OnBeginDrag(engine::PointerEvent event);
  void OnDrag(engine::PointerEvent event);
  void OnEndDrag(engine::PointerEvent event);

  void OnCreated() override;
  void OnShown() override;

 private:
  Ref<SceneObject> FindOrCreatePack(int slot_index);
  void TakePack(int slot_index, const char* trigger);
};
