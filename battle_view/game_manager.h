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

// Holds what the whole battle scene shares: the canvases, the health bars and damage numbers, the cards that return to
// their slots after the round, and the positions of the camera.
class GameManager : public Component {
 public:
  Ref<engine::Canvas> UICanvas, UIWorldCanvas;
  // The parents of the health bars and of the damage numbers. Both are null if UICanvas is null.
  Ref<SceneObject> HUD_root, HUD_Text_root;
  List<Ref<HUD_Text>> HUD_Texts;  // the pool of damage numbers; they are reused in turn
  int Hud_poolIndex = 0;          // index in HUD_Texts of the damage number that was used last
  // The next two lists contain the cards that return to their slots after the round. Both are treated in the same way.
  List<ResetCardData> MyResetDataList;  // the cards of the player's side, which includes the co-op partner
  // The opponent's cards. If the player has reconnected during a co-op fight, this list contains the partner's cards.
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
