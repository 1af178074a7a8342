#pragma once
#include "battle/card_info.h"
#include "engine/engine.h"
#include "engine/graphics.h"

class HUD_Text;
class Slot;

// A card that goes back to its place when the round is over.
struct ResetCardData {
  Ref<Slot> CardSlot;
  CardInfo m_CardInfo;
};

struct CameraPos {
  Vector3 Pos, Rot;  // in the world, in degrees
};

// What the battle's scene holds ready for all: where bars and numbers live, and the numbers themselves.
class GameManager : public Component {
 public:
  Ref<engine::Canvas> UICanvas, UIWorldCanvas;
  Ref<SceneObject> HUD_root, HUD_Text_root;  // none when nobody looks on
  List<Ref<HUD_Text>> HUD_Texts;
  int Hud_poolIndex = 0;  // of the text that was handed out last
  List<ResetCardData> MyResetDataList, PartnerResetDataList;
  List<CameraPos> CameraPosList;
  int nowCameraPos = 0;

  static GameManager& Instance();  // the scene's, or one made there

  void OnCreated() override;

  Ref<HUD_Text> GetPrintHUDText();  // in turns; none when there are none
  void ResetCharacterCardInfo();
  void OnClickCameraChangePos();

 private:
  static inline Ref<GameManager> instance;
};
