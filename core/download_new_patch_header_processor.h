#pragma once
#include "core/patch_header.h"
#include "core/web_request_manager.h"

// Downloads two files from the patch server: first the patch header, which lists all content bundles, and then the
// manifest, which lists the dependencies of each bundle.
class Download_NewPatchHeader_Processor : public engine::Object {
 public:
  enum class eStep { _01_PatchVersionCheck, _02_PatchHeader, _03_PlatformManifest };
  // Parameters of the callback: this object, whether both files were downloaded and could be read, and details about a
  // failed download.
  using Result = Action<Download_NewPatchHeader_Processor&, bool, WEB_REQUEST_ERROR>;

  static std::unique_ptr<Download_NewPatchHeader_Processor> Create(
      const std::string& patch_server_uri, const std::string& veltrane_service_name, Result on_result);
  void Next(eStep step);                // starts the download of this step; _01_PatchVersionCheck has none
  void Clear() { OnResult = nullptr; }  // after this, no result is reported

  std::string patch_server_uri, veltrane_service_name;
  Result OnResult;               // called once, after both downloads or after a failure
  std::string Result_PatchName;  // not used
  Shared<PatchHeader> Result_NewPatchHeader;

 private:
  void Report(bool success, const WEB_REQUEST_ERROR& error);
  void DownloadHeader();
  void DownloadManifest();
  bool ReadHeader(const std::string& text);
};
