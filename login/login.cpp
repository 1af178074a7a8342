// The first part of the login: checks the client's version, updates the content, and then asks the player to touch the
// screen. The second part is in login_sign_in.cpp.
#include "login/login.h"

#include "app/veltrane_app.h"
#include "core/address_config.h"
#include "core/asset_bundle_manager.h"
#include "core/coroutine_ex.h"
#include "core/device_config_manager.h"
#include "core/patch_manager.h"
#include "core/sound_manager.h"
#include "core/system_def.h"
#include "engine/device.h"
#include "engine/format.h"
#include "engine/parse_number.h"
#include "login/social_manager.h"
#include "net/network_manager.h"
#include "shop/mobile_ads_manager.h"
#include "ui/common_popup.h"
#include "ui/download_ui.h"
#include "ui/system_popup.h"
#include "ui/ui_manager.h"

COMPONENT(Login, PageUI) {
  FIELDS(canvas, versionText, TouchStartText, TouchStartEventButton, LoginBGMAudioClip, PatchPopupInfoList)
  OPTIONAL(DevLoginObject, ConnectButton, SocialLoginMessage, TitleSpineObject, SocialLoginObject, GuestLoginNotice)
  OPTIONAL(
      GoogleLoginBtn, AppleLoginBtn, TwitterLoginBtn, FaceBookLoginBtn, GuestLoginBtn, InputText, ServerListDropDown)
  CALLS(OnClickStart, OnGooglePlayLogin, OnAppleLogin, OnFaceBookLogin, OnTwitterLogin, OnGuestLogin, OnLogout)
  CALLS(GuestLoginClick, GuestLoginCancelClick, ConnectToServer, DropdownValueChanged)
}

static constexpr float TitleCheckInterval = 0.5f;  // seconds
static constexpr float QuestionDelay = 0.5f;       // seconds until a closed question about the download appears again

void Login::OnStart() {
  VeltraneApp::Instance().InitializeLanguageInfo();
  VeltraneApp::Instance().LoadTitleScreenTables();
  UI().NowUICanvas = canvas;
  UI().currentUI = CurrentUIType::Login;
  if (DevLoginObject) DevLoginObject->SetActive(false);
  EnableTouchStartEvent(false);
  ServerDropDownList();
  Network().VersionInfo = "Ver 1.1.1";  // until OnUpdate_Display_ClientVersion sets the real version
  MobileAdsManager::Instance().Initialize();
  Network().ResetRecvUserDataStep();
  if (const std::string last_id = DeviceConfigManager::Instance().GetString("USER_ID", "");
      InputText && !last_id.empty())
    InputText->Set(last_id);
  const auto volume = [](const char* key) {
    return std::clamp(DeviceConfigManager::Instance().GetInt(key, 50), 0, 100);
  };
  Sounds().SetBGMSoundVolume(volume("BGMSOUNDVOL"));
  Sounds().SetEffectSoundVolume(volume("EFFECTSOUNDVOL"));
  Sounds().PlayLoginBGMSound(LoginBGMAudioClip);
  LoginProcessCoroutine = StartRoutine(WaitForTitle());
}

void Login::OnFrame() { ProcessLoginStep(); }

Routine Login::WaitForTitle() {
  if (!TitleSpineObject || !TitleSpineObject->active()) LoginTitleStartComplete = true;
  while (!LoginTitleStartComplete) co_await Seconds{TitleCheckInterval};
  if (ConnectButton) ConnectButton->interactable = false;
  SocialManager::Instance().InitializeAuthInfo();
  CheckPatchServer();
}

void Login::EnableTouchStartEvent(bool enable) {
  TouchStartText->SetObjectActive(enable);
  TouchStartEventButton->SetEnabled(enable);
}

// ---- the version check: whether this client may play, and on which server ----

namespace {

struct VersionEntry {
  std::string patch_url, server, AppURL;
  std::optional<bool> update;
};
// The keys are the service, the platform, and the version code or "default".
using VersionFile = StringMap<StringMap<StringMap<VersionEntry>>>;

}  // namespace

RECORD(VersionEntry, patch_url, server, AppURL, update)

void Login::CheckPatchServer() {
  const auto config = VeltraneApp::addressConfig();
  WebRequestManager::SendGet(
      config ? config->VeltranePatchURL() : "", {this, [this](WEB_REQUEST_ERROR error, std::string body) {
    if (error.success) ReadVersionFile(body);
    if (selectIndex >= 0) {
      SystemPopup::ShowPopup(TBL::Text("Login_Outdated"), {this, [this] {
        engine::Device::OpenInBrowser(DonwURL);
        VeltraneApp::Instance().RebootApp();
      }});
    } else if (URL.empty()) {
      AskForRetry({this, [this] { CheckPatchServer(); }});
    } else {
      VeltraneApp::Instance().Set_Patch_Server_URL(URL);
      CheckPatchHeader();
    }
  }});
}

// Goes through the entries in the order of the file, and stops at the first of these:
// - The entry for this client's version. Stores the addresses of the servers in URL and SeverIP_Patch.
// - An entry that is named "default", or that is for a newer version and has "update": true. This client is too old.
//   Stores the entry's index in selectIndex, and the address of the app store in DonwURL.
// - A faulty entry: its name is not a number, or it is for a newer version and has no "update". Stores nothing.
void Login::ReadVersionFile(const std::string& text) {
  const auto config = VeltraneApp::addressConfig();
  VersionFile file;
  try {
    file = engine::FromJson<VersionFile>(text, engine::FaultyMembers::Skipped);
  } catch (const std::exception& fault) {
    engine::LogError("version file: " + std::string(fault.what()));
    return;
  }
  auto* service = file.Find(VeltraneApp::Instance().GetServiceName());
  auto* platform = service ? service->Find(VeltraneApp::GetRuntimePlatformName_ToLower()) : nullptr;
  if (!platform) {
    engine::LogError("the version file has nothing for this service and platform");
    return;
  }
  for (int i = 0; const auto& [name, entry] : *platform) {
    const auto version_code = engine::ParseNumber<int>(name);
    if (version_code == config->VersionCode()) {
      URL = entry.patch_url;
      SeverIP_Patch = entry.server;
      return;
    }
    const bool is_newer = version_code && *version_code > config->VersionCode();
    if (name == "default" || (is_newer && entry.update.value_or(false))) {
      selectIndex = i;
      DonwURL = entry.AppURL;
      return;
    }
    const bool is_faulty = !version_code || (is_newer && !entry.update);
    if (is_faulty) return;
    ++i;
  }
}

void Login::AskForRetry(Action<> retry, bool write_failed) {
  const std::string button = TBL::Text("Button_Retry");
  if (write_failed) {
    CommonPopup::ShowCommonPopup(TBL::Text("Popup_Storage_Title"), TBL::Text("Popup_Storage_Retry"), button,
        /*ok=*/retry, /*cancel=*/retry);
    return;
  }
  CommonPopup::ShowCommonPopup(TBL::Text("Popup_Network_Title"), TBL::Text("Popup_Network_Retry"), button,
      /*ok=*/retry, /*cancel=*/retry);
}

void Login::CheckPatchHeader() {
  VeltraneApp& app = VeltraneApp::Instance();
  app.patchManager->Donwload_NewPatchHeader_Async(
      app.Patch_server_uri(), app.GetServiceName(), {this, [this](bool success, WEB_REQUEST_ERROR error) {
    if (!success) {
      AskForRetry({this, [this] { CheckPatchHeader(); }}, error.write_failed);
      return;
    }
    OnUpdate_Display_ClientVersion(VeltraneApp::PatchManager()->PatchHader()->svn_rev);
    Proc_Patch_AssetBundle();
  }});
}

void Login::OnUpdate_Display_ClientVersion(const std::string& patch_name) {
  version = VeltraneApp::addressConfig()->Display_ClientVersion(patch_name);
  versionText->text = version;
  Network().VersionInfo = version;
}

// ---- the content ----

const ResourceUpdatePopupInfo* Login::GetPatchPopupInfo() const {
  const auto found = std::ranges::find(
      PatchPopupInfoList, VeltraneApp::Instance().UseLanguageType, &ResourceUpdatePopupInfo::LanguageType);
  return found == PatchPopupInfoList.end() ? nullptr : &*found;
}

void Login::Proc_Patch_AssetBundle() {
  const Need_DownloadPatch_Result needed = VeltraneApp::PatchManager()->GetNeedDownloadInfo_All();
  const ResourceUpdatePopupInfo* info = GetPatchPopupInfo();
  if (info && !needed.PatchList.empty()) {
    ProcessAssetBundlePatch(needed, *info);
    return;
  }
  LoadContent();
}

// Asks the player to start the download. If the player closes the popup, it appears again, since the game can't run
// without the content.
void Login::ProcessAssetBundlePatch(const Need_DownloadPatch_Result& result, const ResourceUpdatePopupInfo& info) {
  const Action<> agreed{this, [this, patches = result.PatchList] {
    UI().downloadUI->SetObjectActive(true);
    // The download's success isn't checked: if a file can't be used, PatchManager::OnUnusableBundle restarts the game.
    VeltraneApp::PatchManager()->Download_AssetBundle_Async(
        patches, /*open_bundles=*/true, {this, [this](bool) { StartRoutine(FinishDownload()); }});
  }};
  const Action<> closed{this, [this, result, info] {
    CoroutineEx::StartWaitThenCallback(
        *this, QuestionDelay, {this, [this, result, info] { ProcessAssetBundlePatch(result, info); }});
  }};
  CommonPopup::ShowCommonPopup(info.Title,
      engine::Format(info.GetPopupMessage(), SystemDef::ToMbStr(result.PatchListSizeOfBytes, 2)), info.ButtonText,
      agreed, closed);
}

Routine Login::FinishDownload() {
  co_await UI().CompleteDownload();
  // Updates the version on the screen, since the download may have loaded newer content than was announced before.
  OnUpdate_Display_ClientVersion(VeltraneApp::PatchManager()->PatchHader()->svn_rev);
  LoadContent();
}

void Login::LoadContent() {
  std::string faulty_table;
  try {
    AssetBundleManager::Instance().Core.SetupPreBuiltAssetPathData();
    faulty_table = VeltraneApp::Instance().TableLoad();
  } catch (const std::exception& fault) {
    engine::LogError(fault.what());
    faulty_table = "AssetPathDatabase";
  }
  if (faulty_table.empty()) {
    InitializeLoginUI();
    VeltraneApp::PatchManager()->DeleteUnlistedBundles();
  } else {
    VeltraneApp::Instance().RestartAfterDamagedContent(faulty_table);
  }
}

void Login::InitializeLoginUI() {
  if (ConnectButton) ConnectButton->interactable = true;
  EnableTouchStartEvent(true);
  content_loaded_at_ = engine::Clock::real;
  Sounds().PrepareSounds();
}

// If the start screen was open for long, for example on a locked phone, there may be new content by now. The prices in
// the old content could differ from those of the server. So the game restarts, which updates the content.
void Login::OnClickStart() {
  constexpr double MaxContentAge = 1800;  // seconds
  if (engine::Clock::real - content_loaded_at_ > MaxContentAge)
    VeltraneApp::Instance().RebootApp();
  else
    RefreshSocialLoginUI();
}

void Login::OnClickClose(Action<>) {
  if (GuestLoginNotice && GuestLoginNotice->active()) {
    GuestLoginCancelClick();
  } else {
    CommonPopup::AskToQuit();
  }
}
