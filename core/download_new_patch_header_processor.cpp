#include "core/download_new_patch_header_processor.h"

#include "core/asset_bundle_manager.h"
#include "core/json_wrapper.h"
#include "engine/device.h"

using engine::Bundle, engine::BundleManifest;

std::unique_ptr<Download_NewPatchHeader_Processor> Download_NewPatchHeader_Processor::Create(
    const std::string& patch_server_uri, const std::string& veltrane_service_name, Result on_result) {
  auto processor = std::make_unique<Download_NewPatchHeader_Processor>();
  processor->patch_server_uri = patch_server_uri;
  processor->veltrane_service_name = veltrane_service_name;
  processor->OnResult = std::move(on_result);
  return processor;
}

void Download_NewPatchHeader_Processor::Next(eStep step) {
  switch (step) {
    case eStep::_01_PatchVersionCheck: return;  // not used: the caller begins with _02_PatchHeader
    case eStep::_02_PatchHeader: DownloadHeader(); return;
    case eStep::_03_PlatformManifest: DownloadManifest(); return;
  }
  Report(false, {0, "NotImplementedException"});
}

void Download_NewPatchHeader_Processor::Report(bool success, const WEB_REQUEST_ERROR& error) {
  const Result report = std::exchange(OnResult, nullptr);
  report(*this, success, error);
}

void Download_NewPatchHeader_Processor::DownloadHeader() {
  Result_PatchName = "10000";  // not used
  const PatchBase header{AssetBundleManager::PATCH_HEADER_FN};
  WebRequestManager::SendGet(header.GetDownloadUrl_ServiceSystem(patch_server_uri, engine::Device::platform),
      {this, [this](WEB_REQUEST_ERROR error, std::string body) {
    if (error.success && ReadHeader(body))
      Next(eStep::_03_PlatformManifest);
    else
      Report(false, error);
  }});
}

bool Download_NewPatchHeader_Processor::ReadHeader(const std::string& text) {
  try {
    Result_NewPatchHeader = std::make_shared<PatchHeader>(JsonWrapper::FromJson<PatchHeader>(text));
  } catch (const std::exception& fault) {
    engine::LogError("the patch header can't be read: " + std::string(fault.what()));
    return false;
  }
  std::erase_if(Result_NewPatchHeader->patch_list, [](const Patch& patch) {
    if (patch.HasSafeName()) return false;
    engine::LogError("the patch header lists a bundle with an unsafe name: " + patch.bundle_name);
    return true;
  });
  return true;
}

static Shared<BundleManifest> ReadManifest(const std::string& file, std::uint32_t crc) {
  const Ref<Bundle> bundle = AssetBundleManager::LoadFromFile(file, crc);
  if (!bundle) return nullptr;
  Shared<BundleManifest> manifest;
  try {
    manifest = BundleManifest::ReadFrom(*bundle);
  } catch (const std::exception& fault) {
    engine::LogError("the bundle manifest can't be read: " + std::string(fault.what()));
  }
  bundle->Unload(Bundle::Assets::Keep);
  return manifest;
}

void Download_NewPatchHeader_Processor::DownloadManifest() {
  const std::optional<PatchManifest> manifest = Result_NewPatchHeader->patch_manifest;
  if (!manifest) {
    Report(false, {0, ""});
    return;
  }
  if (!manifest->HasSafeName()) {
    Report(false, {0, "the manifest has an unsafe name: " + manifest->bundle_name});
    return;
  }
  const std::string file = manifest->GetBundleWriteFilePath();
  WebRequestManager::Download_AssetBundle(
      manifest->GetDownloadUrl_ServiceSystem(patch_server_uri, engine::Device::platform), manifest->crc, file, {},
      {this, [this, file, crc = manifest->crc](WEB_REQUEST_ERROR error) {
    // Reads the manifest even if the download could not be written, for example because the disk is full: an earlier
    // run of the game may have stored the same file.
    const bool can_be_on_device = error.success || error.write_failed;
    const Shared<BundleManifest> new_manifest = can_be_on_device ? ReadManifest(file, crc) : nullptr;
    if (new_manifest) AssetBundleManager::Instance().Core.BundleManifest = new_manifest;
    Report(bool(new_manifest), error);
  }});
}
