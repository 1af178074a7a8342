// The copy of the header that the device keeps. Apart from the rest, which the content tool uses as well.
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
        "all content is downloaded anew, since the list of it can't be read: " + std::string(fault.what()));
  }
  std::erase_if(header->patch_list, [](const Patch& one) { return !one.IsValid(); });
  return header;
}

void PatchHeader::Save(const PatchHeader& header) {
  DeviceConfigManager& device = DeviceConfigManager::Instance();
  device.SetString(CONFIG_KEY, JsonWrapper::ToJson(header, JsonWrapper::Formatting::Indented));
  device.Save();  // what is recorded need not be downloaded again, however the run ends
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
