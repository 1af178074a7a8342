#include "app/app_start.h"

#include "account/analytics_event_manager.h"
#include "account/apps_flyer_manager.h"
#include "account/naver_game_manager.h"
#include "app/scene_change_manager.h"
#include "app/veltrane_app.h"
#include "core/patch_manager.h"
#include "core/sound_manager.h"
#include "net/network_manager.h"
#include "net/session_manager.h"
#include "progression/event_mode_manager.h"
#include "progression/gm_event_manager.h"
#include "shop/shop_manager.h"
#include "ui/ui_manager.h"

COMPONENT(AppStart, Component) { FIELDS(EndTween, UIObj) }

// Keep the order of these calls. They create the managers, and in each frame, the engine updates the managers in the
// order of their creation.
void AppStart::OnStart() {
  VeltraneApp::Instance().patchManager->Prepare_Patch();
  Network().InitOnce();
  NetworkVeltrane::SessionManager::Instance().Init();
  UI().InitManager();
  UI().LoadingUI_Init();
  UI().DownloadUI_Init();
  Sounds().InitSoundManager();
  AnalyticsEventManager::Instance().EnableSendEvent = true;
  AnalyticsEventManager::Instance().UserID = "";
  ShopManager::Instance().InitShopManager();
  NaverGameManager::Instance().Initialize();
  GMEventManager::Instance().Initialize();
  EventModeManager::Instance().Initialize();
  AppsFlyerManager::Instance().Initialize();
  // GetTweener returns null if the intro is not playing.
  if (const Ref<Motion> ending = EndTween->GetTweener())
    ending->OnComplete = {this, [this] { NextStep(); }};
  else
    NextStep();
}

void AppStart::NextStep() {
  UI().FadeOutPreviousScreen();
  SceneChangeManager::Direct_LoadScene(SceneChangeManager::SceneName_Login, SceneState::Login);
}
