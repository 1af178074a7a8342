#pragma once
#include "core/download_new_patch_header_processor.h"
#include "core/download_success_patch_dispatcher.h"

// The bundles that the device lacks.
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
  std::int64_t downloadedByte = 0, totalByte = 0, currentFileSize = 0;
  int downloadedFileCount = 0, totalFileCount = 0;
  float progress = 0, totalProgress = 0;  // of the current file and of all, 0 ... 1
  bool diskRefused = false;               // the current file; it is tried again
};

// Keeps the content on the device in step with the patch server. The application has one.
class PatchManager : public engine::Object {
 public:
  PatchManager();
  static std::shared_ptr<PatchManager> Create(Component& host);
  void Init_PatchManager(Component& host) { MonoTarget = &host; }
  static inline Ref<PatchManager> current;

  Ref<Component> MonoTarget;           // hosts its routines
  Shared<PatchHeader> OldPatchHeader;  // what the device has
  Shared<PatchHeader> NewPatchHeader;  // what the server lists; none until it was asked

  void Prepare_Patch();
  void ClearForRestart();
  const Shared<PatchHeader>& PatchHader() const { return NewPatchHeader; }
  bool IsValid_PatchHeader() const { return OldPatchHeader && NewPatchHeader; }

  // The callback hears once whether there is a new header, and if not, why.
  void Donwload_NewPatchHeader_Async(const std::string& patch_server_uri, const std::string& veltrane_service_name,
      Action<bool, WEB_REQUEST_ERROR> callback);

  // All of these find nothing to do before the server was asked.
  Need_DownloadPatch_Result GetNeedDownloadInfo_All() const;
  Need_DownloadPatch_Result GetNeedDownloadInfo_ByPatchGroupName(std::string_view group) const;
  bool IsDownloadCompleted_ByPatchGroupName(std::string_view group) const;
  const Patch* FindPatch_InNewPatchHeader(std::string_view bundle_name) const;
  void ForgetBundle(const std::string& bundle_name);  // its file is of no use: it is needed again
  Action<std::string> OnUnusable;                     // hears of each of them

  // One after the other from the server that gave the header, each as often as it takes. The callback hears once
  // whether all of them are there, and open if they are to be opened. Throws while a download is under way.
  void Download_AssetBundle_Async(const List<Patch>& patches, bool open_when_done, Action<bool> callback);
  bool IsDownloading() const { return bool(mDownload_AssetBundle_Routine); }
  const PatchProgressInfo& ProgressInfo() const { return progressInfo; }

 private:
  Need_DownloadPatch_Result GetNeedDownloadInfo_Impl(const List<Patch>& listed) const;
  Routine DownloadAndReport(List<Patch> patches, bool open_when_done, Action<bool> callback);
  Routine DownloadAll(List<Patch> patches, bool open_when_done);
  Routine Download(Patch patch, std::int64_t bytes_before);
  void ShowProgress(std::int64_t bytes_before, float of_current);

  std::string patch_server_uri_;
  PatchProgressInfo progressInfo;
  Ref<Running> mDownload_AssetBundle_Routine;
  Download_Success_Patch_Dispatcher mDownload_Success_Patch_Dispatcher;
  std::unique_ptr<Download_NewPatchHeader_Processor> mDownload_NewPatchHeader_Processor;
};
