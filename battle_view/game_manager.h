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
  Vector3 Pos, Rot;  // in world coordinates; in degrees
};

// Shared objects of the battle's scene: the parents of health bars and damage numbers, and the pool of these numbers.
class GameManager : public Component {
 public:
  Ref<engine::Canvas> UICanvas, UIWorldCanvas;
  Ref<SceneObject> HUD_root, HUD_Text_root;  // empty without a battle screen
  List<Ref<HUD_Text>> HUD_Texts;
  int Hud_poolIndex = 0;  // index of the text that was used last
  List<ResetCardData> MyResetDataList, PartnerResetDataList;
  List<CameraPos> CameraPosList;
  int nowCameraPos = 0;

  static GameManager& Instance();  // creates it if the scene has none

  void OnCreated() override;

  Ref<HUD_Text> GetPrintHUDText();  // HUD_Texts in turn; empty if there are none
  void ResetCharacterCardInfo();    // returns the cards to their slots
  void OnClickCameraChangePos();

 private:
  static inline Ref<GameManager> instance;
};
