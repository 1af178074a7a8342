#include "core/address_config.h"

#include "core/json_wrapper.h"
#include "engine/assets.h"
#include "engine/engine.h"
#include "engine/format.h"

RECORD(AddressConfig, veltrane_patch_url, veltrane_service_name, client_version_major, client_version_minor,
    server_packet, app_build_number, build_number, version_code)

std::shared_ptr<AddressConfig> AddressConfig::Read_From_BuiltinPath() {
  const std::string path(BUILTIN_ASSET_PATH);
  const engine::AssetRef file = engine::Resources::Load(path.substr(0, path.rfind('.')), engine::AssetKind::Text);
  if (!file) return nullptr;
  try {
    auto config = std::make_shared<AddressConfig>(JsonWrapper::FromJson<AddressConfig>(file->bytes));
    // Despite its name, SetPatchURL sets the address of the version file.
    if (!version_file_url_override.empty()) config->SetPatchURL(version_file_url_override);
    return config;
  } catch (const std::exception& fault) {
    engine::LogError("address configuration: " + std::string(fault.what()));
    return nullptr;
  }
}

std::string AddressConfig::ClientVersion_1_2_3_4() const {
  return engine::Format("{0}.{1}.{2}", client_version_major, client_version_minor, build_number);
}

std::string AddressConfig::ClientVersion_Patch() const {
  return engine::Format("{0}.{1}", client_version_major, client_version_minor);
}

std::string AddressConfig::Display_ClientVersion(const std::string& patch_name) const {
  return engine::Format("{0}.{1}-{2}-{3}", ClientVersion_1_2_3_4(), version_code, app_build_number, patch_name);
}
