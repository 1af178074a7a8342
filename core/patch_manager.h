#pragma once
#include "core/download_new_patch_header_processor.h"
#include "core/download_success_patch_dispatcher.h"

// The bundles that must be downloaded, since the device lacks them or has another version of them.
struct Need_DownloadPatch_Result {
  List<Patch> PatchList;
  std::int64_t PatchListSizeOfBytes = 0;

  static Need_DownloadPatch_Result Create(const List<Patch>& list, std::int64_t size) { return {list, size}; }
  static Need_DownloadPatch_Result CreateEmpty() { return {}; }
  bool NeedDownload() const { return !PatchList.empty(); }
  const List<Patch>& GetPatchList() const { return PatchList; }
  std::int64_t GetPatchListSizeOfBytes() const { return PatchListSizeOfBytes; }
};

struct PatchProgressInfo {
  std::string currentFileDisplayText;
  std::int64_t downloadedByte = 0, totalByte = 0;  // of all files together
  std::int64_t currentFileSize = 0;
  int downloadedFileCount = 0, totalFileCount = 0;
  float progress = 0;        // of the current file, from 0 to 1
  float totalProgress = 0;   // of all files together, from 0 to 1
  bool writeFailed = false;  // the current file could not be written to the disk, and is being downloaded again
};

// Keeps the content on the device up to date with the patch server. The application has one instance, `current`.
class PatchManager : public engine::Object {
 public:
  PatchManager();
  static std::shared_ptr<PatchManager> Create(Component& host);
  void Init_PatchManager(Component& host) { MonoTarget = &host; }
  static inline Ref<PatchManager> current;

  Ref<Component> MonoTarget;           // the component that runs this manager's routines
  Shared<PatchHeader> OldPatchHeader;  // the bundles that the device has
  Shared<PatchHeader> NewPatchHeader;  // the bundles that the server lists; null until this list has been downloaded

  void Prepare_Patch();  // loads OldPatchHeader from the device, and sets NewPatchHeader to null
  void ClearForRestart();
  const Shared<PatchHeader>& PatchHader() const { return NewPatchHeader; }
  bool IsValid_PatchHeader() const { return OldPatchHeader && NewPatchHeader; }

  // Downloads NewPatchHeader. Then calls back with true if this succeeded, or else with false and the error.
  void Donwload_NewPatchHeader_Async(const std::string& patch_server_uri, const std::string& veltrane_service_name,
      Action<bool, WEB_REQUEST_ERROR> callback);

  // While NewPatchHeader is null, these functions report that no download is needed, and FindPatch_InNewPatchHeader
  // returns null.
  Need_DownloadPatch_Result GetNeedDownloadInfo_All() const;
  Need_DownloadPatch_Result GetNeedDownloadInfo_ByPatchGroupName(std::string_view group) const;
  bool IsDownloadCompleted_ByPatchGroupName(std::string_view group) const;
  const Patch* FindPatch_InNewPatchHeader(std::string_view bundle_name) const;

  // Removes an unusable bundle from OldPatchHeader, so that it is downloaded again, and calls OnUnusableBundle with its
  // name.
  void ForgetBundle(const std::string& bundle_name);
  Action<std::string> OnUnusableBundle;

  // Downloads the bundles, and repeats failed downloads until they succeed. If `open_bundles` is true, also opens the
  // bundles. After three failures in a row, NewPatchHeader may be outdated, so it is downloaded again. From then on,
  // all bundles that the device needs are downloaded, and not only those in `patches`.
  //
  // Calls `callback` with true when all bundles are ready, or with false if a bundle can't be opened or NewPatchHeader
  // is null. Throws if a download is already running.
  void Download_AssetBundle_Async(const List<Patch>& patches, bool open_bundles, Action<bool> callback);
  bool IsDownloading() const { return bool(mDownload_AssetBundle_Routine); }
  const PatchProgressInfo& ProgressInfo() const { return progressInfo; }

  // Deletes the files of bundles that the server no longer lists. Does nothing as long as the device needs a download.
  void DeleteUnlistedBundles();

 private:
  Need_DownloadPatch_Result GetNeedDownloadInfo_Impl(const List<Patch>& patches) const;
  Routine DownloadAndReport(List<Patch> patches, bool open_bundles, Action<bool> callback);
  Routine DownloadAll(List<Patch> patches, bool open_bundles);
  Routine TryNextDownload(bool open_bundles);
  Routine UpdateHeaderAndRemainingPatches();
  void PrepareDownloads(const List<Patch>& patches);
  void UpdateProgress(float file_progress);

  std::string patch_server_uri_, veltrane_service_name_;
  // The state of the running download:
  List<Patch> remaining_patches_;    // begins with the bundle that is being downloaded
  std::int64_t finished_bytes_ = 0;  // total size of the bundles that are already downloaded
  int consecutive_failures_ = 0;     // failed downloads since the last successful one
  PatchProgressInfo progressInfo;
  Ref<RunningRoutine> mDownload_AssetBundle_Routine;
  Download_Success_Patch_Dispatcher mDownload_Success_Patch_Dispatcher;
  std::unique_ptr<Download_NewPatchHeader_Processor> mDownload_NewPatchHeader_Processor;
};
