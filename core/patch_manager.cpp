#include "core/patch_manager.h"

#include <filesystem>
#include <map>
#include <set>

#include "core/asset_bundle_manager.h"
#include "engine/assets.h"
#include "engine/device.h"
#include "engine/http.h"

PatchManager::PatchManager() {
  current = this;
  mDownload_Success_Patch_Dispatcher.OnUnusableBundle = {
      this, [this](Patch patch) { ForgetBundle(patch.bundle_name); }};
  Prepare_Patch();
}

std::shared_ptr<PatchManager> PatchManager::Create(Component& host) {
  auto manager = std::make_shared<PatchManager>();
  manager->Init_PatchManager(host);
  return manager;
}

void PatchManager::Prepare_Patch() {
  OldPatchHeader = PatchHeader::Load();
  NewPatchHeader = nullptr;
}

void PatchManager::ClearForRestart() {
  OldPatchHeader = nullptr;
  NewPatchHeader = nullptr;
  if (mDownload_NewPatchHeader_Processor) mDownload_NewPatchHeader_Processor->Clear();
}

void PatchManager::Donwload_NewPatchHeader_Async(const std::string& patch_server_uri,
    const std::string& veltrane_service_name, Action<bool, WEB_REQUEST_ERROR> callback) {
  using Processor = Download_NewPatchHeader_Processor;
  patch_server_uri_ = patch_server_uri;
  veltrane_service_name_ = veltrane_service_name;
  engine::DeleteLater(std::move(mDownload_NewPatchHeader_Processor));  // later, since its callback may be running now
  mDownload_NewPatchHeader_Processor = Processor::Create(patch_server_uri, veltrane_service_name,
      {this, [this, callback](Processor& processor, bool success, WEB_REQUEST_ERROR error) {
    if (success) NewPatchHeader = processor.Result_NewPatchHeader;
    callback(success, error);
  }});
  mDownload_NewPatchHeader_Processor->Next(Processor::eStep::_02_PatchHeader);
}

// ---- which bundles are needed ----

Need_DownloadPatch_Result PatchManager::GetNeedDownloadInfo_All() const {
  return GetNeedDownloadInfo_Impl(IsValid_PatchHeader() ? NewPatchHeader->patch_list : List<Patch>());
}

Need_DownloadPatch_Result PatchManager::GetNeedDownloadInfo_ByPatchGroupName(std::string_view group) const {
  return GetNeedDownloadInfo_Impl(
      IsValid_PatchHeader() ? NewPatchHeader->FindPatchList_ByGroupName(group) : List<Patch>());
}

bool PatchManager::IsDownloadCompleted_ByPatchGroupName(std::string_view group) const {
  return !GetNeedDownloadInfo_ByPatchGroupName(group).NeedDownload();
}

const Patch* PatchManager::FindPatch_InNewPatchHeader(std::string_view bundle_name) const {
  return IsValid_PatchHeader() ? NewPatchHeader->FindPatch(bundle_name) : nullptr;
}

void PatchManager::ForgetBundle(const std::string& bundle_name) {
  if (!OldPatchHeader || !OldPatchHeader->FindPatch(bundle_name)) return;
  OldPatchHeader->RemoveAndSave(bundle_name);
  OnUnusableBundle(bundle_name);
}

Need_DownloadPatch_Result PatchManager::GetNeedDownloadInfo_Impl(const List<Patch>& patches) const {
  Need_DownloadPatch_Result needed;
  if (!IsValid_PatchHeader()) return needed;
  std::map<std::string, const Patch*> stored;
  for (const Patch& patch : OldPatchHeader->patch_list)
    if (patch.IsValid()) stored.emplace(patch.GetBundleName(), &patch);
  const auto is_on_device = [&](const Patch& patch) {
    const auto old = stored.find(patch.GetBundleName());
    if (old == stored.end()) return false;
    const bool is_same_version = old->second->crc == patch.crc && old->second->GetHash128() == patch.GetHash128();
    std::error_code ignored_error;  // a file that can't be accessed counts as missing
    return is_same_version && std::filesystem::exists(patch.GetBundleWriteFilePath(), ignored_error);
  };
  for (const Patch& patch : patches) {
    if (is_on_device(patch)) continue;
    needed.PatchList.push_back(patch);
    needed.PatchListSizeOfBytes += patch.file_size;
  }
  return needed;
}

// ---- the download ----

void PatchManager::Download_AssetBundle_Async(const List<Patch>& patches, bool open_bundles, Action<bool> callback) {
  if (IsDownloading()) throw std::logic_error("the content is being downloaded already");
  // Reset here, since the routine only begins in the next frame. Until then, the download panel would show the previous
  // download.
  progressInfo = {};
  mDownload_Success_Patch_Dispatcher.Run(*MonoTarget);
  mDownload_AssetBundle_Routine = MonoTarget->StartRoutine(DownloadAndReport(patches, open_bundles, callback));
}

Routine PatchManager::DownloadAndReport(List<Patch> patches, bool open_bundles, Action<bool> callback) {
  co_await NextFrame{};  // so that the callback is never called before Download_AssetBundle_Async returns
  const bool has_headers = IsValid_PatchHeader();
  if (has_headers)
    co_await DownloadAll(patches, open_bundles);
  else
    engine::LogError("no content is downloaded, since there is no patch header from the server");
  mDownload_Success_Patch_Dispatcher.Stop();
  mDownload_AssetBundle_Routine = nullptr;  // reset first, since the callback may start another download
  callback(has_headers && !mDownload_Success_Patch_Dispatcher.GetHasError());
}

Routine PatchManager::DownloadAll(List<Patch> patches, bool open_bundles) {
  finished_bytes_ = 0;
  consecutive_failures_ = 0;
  PrepareDownloads(patches);
  while (!remaining_patches_.empty()) co_await TryNextDownload(open_bundles);
  engine::Resources::UnloadUnused();
  while (!mDownload_Success_Patch_Dispatcher.IsComplete()) co_await NextFrame{};
  progressInfo.totalProgress = 1;
}

void PatchManager::PrepareDownloads(const List<Patch>& patches) {
  remaining_patches_ = patches;
  progressInfo.totalFileCount = progressInfo.downloadedFileCount + static_cast<int>(patches.size());
  progressInfo.totalByte = finished_bytes_;
  for (const Patch& patch : patches) {
    progressInfo.totalByte += patch.file_size;
    AssetBundleManager::Instance().Core.Unload(patch.GetBundleName());
  }
}

Routine PatchManager::TryNextDownload(bool open_bundles) {
  const Patch patch = remaining_patches_.front();
  progressInfo.currentFileDisplayText = patch.GetDisplayText_ForPatchDownload();
  progressInfo.currentFileSize = patch.file_size;
  // patch.file_size may be wrong. So the download is only aborted if the file is more than MaxExcess bytes larger.
  constexpr std::int64_t MaxExcess = 64 << 20;
  const engine::HttpRequest request(patch.GetDownloadUrl_ServiceSystem(patch_server_uri_, engine::Device::platform),
      {.timeout = WebRequestManager::DOWNLOAD_IDLE_TIMEOUT,
          .file = patch.GetBundleWriteFilePath(),
          .crc = patch.crc,
          .max_bytes = patch.file_size + MaxExcess});
  while (!request.done()) {
    UpdateProgress(request.progress());
    co_await NextFrame{};
  }
  progressInfo.writeFailed = request.write_failed();
  if (!request.succeeded()) {
    engine::LogError("bundle " + patch.bundle_name + " is downloaded again: " + request.error());
    ++consecutive_failures_;
    co_await Seconds{consecutive_failures_ <= 2 ? 0.1f : 1};
    // Updates the header after every third failure in a row. If the server has replaced or deleted the bundle, all
    // retries with the old header would fail.
    constexpr int FailuresPerHeader = 3;
    if (consecutive_failures_ % FailuresPerHeader == 0) co_await UpdateHeaderAndRemainingPatches();
    co_return;
  }
  UpdateProgress(1);
  consecutive_failures_ = 0;
  remaining_patches_.erase(remaining_patches_.begin());
  if (open_bundles) mDownload_Success_Patch_Dispatcher.Enqueue(patch);
  OldPatchHeader->UpdateAndSave_SuccessPatch(patch);
  ++progressInfo.downloadedFileCount;
  finished_bytes_ += patch.file_size;
}

// Downloads the patch header again, and sets remaining_patches_ to all bundles that the device needs according to the
// new header. If the header can't be downloaded, nothing changes.
Routine PatchManager::UpdateHeaderAndRemainingPatches() {
  const auto is_done = std::make_shared<bool>(false);
  Donwload_NewPatchHeader_Async(
      patch_server_uri_, veltrane_service_name_, {this, [this, is_done](bool success, WEB_REQUEST_ERROR) {
    if (success) PrepareDownloads(GetNeedDownloadInfo_All().PatchList);
    *is_done = true;
  }});
  while (!*is_done) co_await NextFrame{};
}

void PatchManager::UpdateProgress(float file_progress) {
  PatchProgressInfo& info = progressInfo;
  info.progress = file_progress;
  info.downloadedByte =
      finished_bytes_ + static_cast<std::int64_t>(double{file_progress} * static_cast<double>(info.currentFileSize));
  info.totalProgress =
      info.totalByte > 0 ? static_cast<float>(info.downloadedByte) / static_cast<float>(info.totalByte) : 0;
}

// ---- bundles that are no longer needed ----

void PatchManager::DeleteUnlistedBundles() {
  const Shared<engine::BundleManifest> manifest = AssetBundleManager::Instance().Core.BundleManifest;
  if (!IsValid_PatchHeader() || !manifest || GetNeedDownloadInfo_All().NeedDownload()) return;
  // Keeps all bundles that the header lists. Also keeps those in the manifest, in case the header lacks a bundle by
  // mistake.
  std::set<std::string> listed;
  if (NewPatchHeader->patch_manifest) listed.insert(NewPatchHeader->patch_manifest->GetBundleName());
  for (const Patch& patch : NewPatchHeader->patch_list) listed.insert(patch.GetBundleName());
  for (const engine::BundleManifest::Entry& entry : manifest->bundles)
    listed.insert(AssetPathData::ToLower(entry.name));

  if (std::erase_if(
          OldPatchHeader->patch_list, [&](const Patch& patch) { return !listed.contains(patch.GetBundleName()); }))
    PatchHeader::Save(*OldPatchHeader);
  const std::filesystem::path folder =
      std::filesystem::path(engine::Device::data_folder) / AssetBundleManager::AssetBundles_LocalDisk_DirName;
  std::vector<std::filesystem::path> unlisted;
  for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
    if (!file.is_directory() &&
        !listed.contains(AssetPathData::ToLower(file.path().lexically_relative(folder).string())))
      unlisted.push_back(file.path());
  std::error_code ignored;  // a file that can't be deleted now is left for the next call
  for (const std::filesystem::path& file : unlisted) std::filesystem::remove(file, ignored);
}
