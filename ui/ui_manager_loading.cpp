// The loading and download screens, and notices from the operators.
#include "core/patch_manager.h"
#include "core/sound_manager.h"
#include "core/system_def.h"
#include "engine/format.h"
#include "tables/text_tables.h"
#include "ui/common_popup.h"
#include "ui/download_ui.h"
#include "ui/server_notice_msg.h"
#include "ui/ui_manager.h"

static constexpr float FadeTime = 1;            // seconds that each fade takes
static constexpr float FullBarTime = 0.5f;      // seconds for which the full progress bar stays visible
static constexpr float SmallestGrowth = 0.01f;  // smaller changes of the bar are not shown; 1 is the full bar

void UIManager::LoadingUI_Init() {
  CheckCanvas();
  if (LoadingUI) return;
  LoadingUI = SystemDef::MakeBuiltIn("UI/LoadingUI", LoadingUI_TF);
  LoadingUI->SetActive(false);
  LoadingUI_ProgressBar = SystemDef::Find<Picture>(*LoadingUI, "BG/Guage_obj/Guage/Bar");
  LoadingUI_LoadingGuageText = SystemDef::Find<Label>(*LoadingUI, "BG/Guage_obj/Guage/Text");
  LoadingUI_BlackBG = SystemDef::Find<Picture>(*LoadingUI, "BlackBG");
  LoadingUI_BG = SystemDef::Find<Picture>(*LoadingUI, "BG");
}

void UIManager::DownloadUI_Init() {
  CheckCanvas();
  if (downloadUI) return;
  const Ref<SceneObject> created =
      SystemDef::MakeBuiltIn("UI/DownloadUI", UnderCanvas->object().Find("Panel/SafeArea"));
  downloadUI = created->Get<::DownloadUI>();
  created->SetActive(false);
}

// ---- the progress bar ----

float UIManager::GetProgress() const { return LoadingUI_ProgressBar ? *LoadingUI_ProgressBar->fill : 0; }
bool UIManager::IsGuageActive() const { return LoadingUI && LoadingUI->active(); }

void UIManager::ProgressValueDisplay(float value) {
  PrevProgressValue = value;
  if (LoadingUI_ProgressBar) LoadingUI_ProgressBar->fill = value;
  if (LoadingUI_LoadingGuageText)
    LoadingUI_LoadingGuageText->text = engine::Format("{0}%", static_cast<int>(std::floor(value * 100)));
}

bool UIManager::SetPrepareProgressStep(float target) {
  StartProgressValue = GetProgress();
  TargetProgressValue = std::max(target, StartProgressValue);
  return StartProgressValue < TargetProgressValue;
}

// The bar never shrinks, even if `step_progress` is smaller than before.
void UIManager::SetLoadingProgress(float step_progress) {
  if (!IsGuageActive() || StartProgressValue >= TargetProgressValue) return;
  const float value = engine::Lerp(StartProgressValue, TargetProgressValue, step_progress);
  if (value >= PrevProgressValue + SmallestGrowth) ProgressValueDisplay(value);
}

// ---- the loading screen ----

Routine UIManager::SceneLoadingUI() {
  co_await proc_TopBlackFade(FadeTime, 0, 1);
  if (LoadingUI) {
    LoadingUI->SetActive(true);
    LoadingUI_BG->SetObjectActive(true);
    LoadingUI_BlackBG->SetObjectActive(true);
    ProgressValueDisplay(0);
  }
  co_await proc_TopBlackFade(FadeTime, 1, 0);
  TopBlack->SetObjectActive(false);
}

Routine UIManager::SceneLoadingUIFadeOut() {
  CurrentSceneFadeOutState = SceneFadeOutState::Play;
  ProgressValueDisplay(1);
  co_await Seconds{FullBarTime};
  co_await proc_TopBlackFade(FadeTime, 0, 1);
  if (LoadingUI) LoadingUI->SetActive(false);
  co_await proc_TopBlackFade(FadeTime, 1, 0);
  TopBlack->SetObjectActive(false);
  if (currentUI == CurrentUIType::Lobby || currentUI == CurrentUIType::Maze || currentUI == CurrentUIType::Cooperation)
    RefreshRedDots();
  CurrentSceneFadeOutState = SceneFadeOutState::Complete;
}

Routine UIManager::SceneLoadingUIBattleIn() {
  TopBlack->SetObjectActive(false);
  co_await Capture();
  LoadingUI_BG->SetObjectActive(false);
  LoadingUI_BlackBG->SetObjectActive(false);
  co_await DissolveImage(FadeTime, 0, 1);
  LoadingUI->SetActive(false);
}

// ---- notices and downloads ----

void UIManager::SetServerMSG(const std::string& msg, float flow_time, int play_count) {
  constexpr int BellSound = 100013;
  Sounds().PlaySound(BellSound);
  serverNoticeMSG->SetObjectActive(false);  // ends the previous notice if it is still scrolling
  serverNoticeMSG->SetMessgae(msg, play_count, flow_time);
  serverNoticeMSG->SetObjectActive(true);
}

void UIManager::OnDownloadUI(const Need_DownloadPatch_Result& result, Action<> start) {
  if (result.PatchList.empty()) {
    start();
    return;
  }
  const std::string size = SystemDef::ToMbStr(result.PatchListSizeOfBytes, 2);
  CommonPopup::ShowCommonPopup(TBL::Text("Download_Title"), engine::Format(TBL::Text("Download_Info"), size),
      TBL::Text("Download_Ok"), start, POPUP_TYPE::Common);
}

Routine UIManager::CompleteDownload() {
  co_await proc_TopBlackFade(FadeTime, 0, 1);
  if (downloadUI) downloadUI->SetObjectActive(false);
  co_await proc_TopBlackFade(FadeTime, 1, 0);
  TopBlack->SetObjectActive(false);
}
