// The functions of VeltraneApp for starting and restarting the game, version numbers and server addresses.
#include "app/veltrane_app.h"

#include "account/user_info_manager.h"
#include "app/scene_change_manager.h"
#include "battle/object_pool_manager.h"
#include "core/address_config.h"
#include "core/asset_bundle_manager.h"
#include "core/patch_manager.h"
#include "core/resource_manager.h"
#include "core/system_def.h"
#include "engine/device.h"
#include "engine/format.h"
#include "net/network_manager.h"
#include "net/packet_handler.h"
#include "net/session_manager.h"
#include "tables/text_tables.h"
#include "ui/popup_manager.h"
#include "ui/system_popup.h"
#include "ui/ui_manager.h"

using engine::Device;

void VeltraneApp::Init_VeltraneApp(Component& host) {
  patchManager = std::make_shared<class PatchManager>();
  patchManager->MonoTarget = &host;
  patchManager->OnUnusableBundle = [](std::string bundle) { Instance().RestartAfterDamagedContent(bundle); };
  std::sscanf(Device::version.c_str(), "%d.%d", &client_version_major, &client_version_minor);
  mAddressConfig = AddressConfig::Read_From_BuiltinPath();
  Device::never_dims = true;
}

Shared<AddressConfig> VeltraneApp::Read_AddressConfig() const { return AddressConfig::Read_From_BuiltinPath(); }

void VeltraneApp::Init_GameSystem() { patchManager->Prepare_Patch(); }

std::string VeltraneApp::GetServiceName() const { return mAddressConfig ? mAddressConfig->veltrane_service_name : ""; }

const std::string& VeltraneApp::Set_Patch_Server_URL(const std::string& url) {
  veltrane_service_config_url = url;
  return veltrane_service_config_url;
}

int VeltraneApp::Set_Build_Number(const std::string& number) {
  build_number = std::stoi(number);
  return build_number;
}

std::string VeltraneApp::Display_ClientVersion(const std::string& patch_name) const {
  return engine::Format("{0}.{1}.{2}.{3}-{4}", client_version_major, client_version_minor,
      mAddressConfig ? mAddressConfig->server_packet : 0, patch_name, GetServiceName());
}

void VeltraneApp::SetFrameRate(int rate) {
  Device::frame_rate = rate;
  Device::vertical_sync = 0;
}

const std::string& VeltraneApp::GetRuntimePlatformName_ToLower() { return Device::platform; }

// ---- the restart: SceneChangeManager loads the empty scene, calls ResetManager, and loads the start-up scene ----

void VeltraneApp::RebootApp(const std::string&) {
  if (SystemDef::monoCoroutineExcute) SystemDef::monoCoroutineExcute->StopRoutines();
  RebootApp_Impl();
}

void VeltraneApp::RebootApp_Impl() { SceneChangeManager::Instance().RebootLoadScene(); }

void VeltraneApp::ResetManager() {
  NetworkVeltrane::PacketHandler::Instance().RemoveAllAction();
  NetworkVeltrane::NetworkManager::Reset();
  NetworkVeltrane::SessionManager::Reset();
  UI().Clear();
  UserInfoManager::Reset();
  ObjectPoolManager::Instance().ClearManager();
  Popups().Clear();
  AssetBundleManager::Instance().Core.Clear();
  ResourceManager::Instance().ClearCache();
  patchManager->ClearForRestart();
  is_restarting_for_content_ = false;
}

void VeltraneApp::RestartAfterDamagedContent(const std::string& damaged_part) {
  if (std::exchange(is_restarting_for_content_, true)) return;
  const std::string text = TBL::Text("Popup_ContentFaulty");
  SystemPopup::ShowPopup(engine::Format(text, damaged_part), [] { Instance().RebootApp(); });
}
