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
  Vector3 Pos, Rot;  // world position; rotation in degrees
};

// Shared objects of the battle's scene: the parents of health bars and damage numbers, and the pool of these numbers.
class GameManager : public Component {
 public:
  Ref<engine::Canvas> UICanvas, UIWorldCanvas;
  Ref<SceneObject> HUD_root, HUD_Text_root;  // empty without a battle screen
  List<Ref<HUD_Text>> HUD_Texts;             // the pool of damage numbers, which are used in turn
  int Hud_poolIndex = 0;                     // index of the number in HUD_Texts that was used last
  List<ResetCardData> MyResetDataList, PartnerResetDataList;
  List<CameraPos> CameraPosList;
  int nowCameraPos = 0;

  static GameManager& Instance();  // adds a GameManager to the scene if there is none

  void OnCreated() override;

  Ref<HUD_Text> GetPrintHUDText();  // the next one of HUD_Texts, or empty if there are none
  void ResetCharacterCardInfo();    // returns the cards of both lists to their slots
  void OnClickCameraChangePos();    // moves the camera to the next one of CameraPosList

 private:
  static inline Ref<GameManager> instance;
};
