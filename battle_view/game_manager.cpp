#include "battle_view/game_manager.h"

#include "account/user_info_manager.h"
#include "app/veltrane_app.h"
#include "battle_view/hud_text.h"
#include "battle_view/slot.h"
#include "core/prefab_const_data.h"
#include "engine/camera.h"
#include "engine/scenes.h"

RECORD(CameraPos, Pos, Rot)
COMPONENT(GameManager, Component) {
  FIELDS(CameraPosList)
  OPTIONAL(UICanvas, UIWorldCanvas)
  CALLS(OnClickCameraChangePos)
}

GameManager& GameManager::Instance() {
  if (!instance) instance = SceneObject::Root().GetInChildren<GameManager>();
  if (!instance) instance = &engine::Scenes::Active().AddChild("GameManager").Add<GameManager>();
  return *instance;
}

void GameManager::OnCreated() {
  constexpr int TextCount = 30;
  if (!UICanvas) return;
  HUD_root = UICanvas->object().Find("Panel/SafeArea/HUD_root");
  // In the scene, "Text" is misspelt as "Test".
  HUD_Text_root = UICanvas->object().Find("Panel/SafeArea/HUD_Test_root");
  VeltraneApp::Instance().SetFrameRate(User().UserGameOptionInfo.Game_FixedFrame);
  if (!HUD_Text_root) return;
  const engine::AssetRef text = PrefabConstData::GetPrefab("HUD_TEXT");
  for (int i = 0; i < TextCount; ++i) {
    HUD_Texts.push_back(text->AsTemplate().Instantiate(*HUD_Text_root).Get<HUD_Text>());
    HUD_Texts.back()->Disable();
  }
}

Ref<HUD_Text> GameManager::GetPrintHUDText() {
  if (HUD_Texts.empty()) return nullptr;
  Hud_poolIndex = (Hud_poolIndex + 1) % static_cast<int>(HUD_Texts.size());
  return HUD_Texts[Hud_poolIndex];
}

void GameManager::ResetCharacterCardInfo() {
  for (auto* cards : {&MyResetDataList, &PartnerResetDataList}) {
    for (const ResetCardData& saved : std::exchange(*cards, {})) {
      const CardInfo& card = saved.m_CardInfo;
      saved.CardSlot->m_CardInfo.SetInfo(card.m_iCardID, card.m_iCardGrade, card.m_iCardLevel, card.m_eCardType);
      saved.CardSlot->RefreshCard(false);
    }
  }
}

void GameManager::OnClickCameraChangePos() {
  const Camera* camera = Camera::Main();
  if (!camera || CameraPosList.empty()) return;
  nowCameraPos = (nowCameraPos + 1) % static_cast<int>(CameraPosList.size());
  const CameraPos& next = CameraPosList[nowCameraPos];
  SetWorldPosition(camera->object(), next.Pos);
  engine::SetWorldRotation(camera->object(), engine::Quaternion::FromDegrees(next.Rot));
}
