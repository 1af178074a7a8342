// The functions of PatchHeader that need DeviceConfigManager. They have a file of their own, since the content tool
// uses PatchHeader, but is built without DeviceConfigManager.
#include "core/device_config_manager.h"
#include "core/json_wrapper.h"
#include "core/patch_header.h"

Shared<PatchHeader> PatchHeader::Load() {
  const Shared<PatchHeader> header = std::make_shared<PatchHeader>();
  const std::string stored = DeviceConfigManager::Instance().GetString(CONFIG_KEY, "");
  try {
    if (!stored.empty()) *header = JsonWrapper::FromJson<PatchHeader>(stored);
  } catch (const std::exception& fault) {
    engine::LogError(
        "all content is downloaded again, since the stored patch header can't be read: " + std::string(fault.what()));
  }
  std::erase_if(header->patch_list, [](const Patch& patch) { return !patch.IsValid(); });
  return header;
}

void PatchHeader::Save(const PatchHeader& header) {
  DeviceConfigManager& device = DeviceConfigManager::Instance();
  device.SetString(CONFIG_KEY, JsonWrapper::ToJson(header, JsonWrapper::Formatting::Indented));
  device.Save();  // at once, so that a crash does not cause finished bundles to be downloaded again
}

void PatchHeader::Delete() { DeviceConfigManager::Instance().SetString(CONFIG_KEY, ""); }

static void Remove(PatchHeader& header, const std::string& bundle_name) {
  if (const Patch* found = header.FindPatch(bundle_name))
    header.patch_list.erase(header.patch_list.begin() + (found - header.patch_list.data()));
}

void PatchHeader::UpdateAndSave_SuccessPatch(Patch patch) {
  Remove(*this, patch.bundle_name);
  AddPatch(patch);
  Save(*this);
}

void PatchHeader::RemoveAndSave(const std::string& bundle_name) {
  Remove(*this, bundle_name);
  Save(*this);
}
