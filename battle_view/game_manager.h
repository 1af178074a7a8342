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

// Shared objects of the battle's scene: the parents of health bars and damage numbers, and the pool of these numbers.
class GameManager : public Component {
 public:
  Ref<engine::Canvas> UICanvas, UIWorldCanvas;
  Ref<SceneObject> HUD_root, HUD_Text_root;  // null if UICanvas is null
  List<Ref<HUD_Text>> HUD_Texts;             // the pool of damage numbers; they are reused in turn
  int Hud_poolIndex = 0;                     // index in HUD_Texts of the damage number that was used last
  // MyResetDataList contains the cards of the player and the co-op partner, PartnerResetDataList those of the opponent
  // in a duel. But if the player has reconnected during a co-op fight, the partner's cards are in PartnerResetDataList.
  List<ResetCardData> MyResetDataList;
  List<ResetCardData> PartnerResetDataList;
  List<CameraPos> CameraPosList;
  int nowCameraPos = 0;

  static GameManager& Instance();  // adds a GameManager to the scene if there is none

  void OnCreated() override;

  Ref<HUD_Text> GetPrintHUDText();  // the next one of HUD_Texts, or empty if there are none
  void ResetCharacterCardInfo();    // returns the cards in MyResetDataList and PartnerResetDataList to their slots
  void OnClickCameraChangePos();    // moves the camera to the next position in CameraPosList

 private:
  static inline Ref<GameManager> instance;
};
