#pragma once
#include "battle/card_info.h"
#include "engine/engine.h"
#include "engine/graphics.h"

class HUD_Text;
class Slot;

// A card that returns to its slot when the round is over.
struct ResetCardData {
  Ref<Slot> CardSlot;
  CardInfo m_CardInfo;
};

struct CameraPos {
  Vector3 Pos;  // in world coordinates
  Vector3 Rot;  // in degrees
};

// Contains the parents of the health bars and of the damage numbers, the pool of damage numbers, and the cards that
// return to their slots after the round. Can also move the camera.
class GameManager : public Component {
 public:
  Ref<engine::Canvas> UICanvas, UIWorldCanvas;
  Ref<SceneObject> HUD_root, HUD_Text_root;  // null if UICanvas is null
  List<Ref<HUD_Text>> HUD_Texts;             // the pool of damage numbers; they are reused in turn
  int Hud_poolIndex = 0;                     // index in HUD_Texts of the damage number that was used last
  // The cards that return to their slots after the round. MyResetDataList contains the cards of the player and, in
  // co-op, of the partner. PartnerResetDataList contains the opponent's cards in a duel. There is one exception: after
  // a reconnection during a co-op fight, the partner's cards are in PartnerResetDataList.
  List<ResetCardData> MyResetDataList;
  List<ResetCardData> PartnerResetDataList;
  List<CameraPos> CameraPosList;
  int nowCameraPos = 0;

  static GameManager& Instance();  // adds a GameManager to the scene if there is none

  void OnCreated() override;

  Ref<HUD_Text> GetPrintHUDText();  // returns the next damage number of the pool, or null if the pool is empty
  void ResetCharacterCardInfo();    // returns the cards in MyResetDataList and PartnerResetDataList to their slots
  void OnClickCameraChangePos();    // moves the camera to the next position in CameraPosList

 private:
  static inline Ref<GameManager> instance;
};
