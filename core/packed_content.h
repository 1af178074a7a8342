#pragma once
#include <filesystem>

#include "core/patch_manager.h"

// Opens the content that the build packed for the patch server, without downloading it: assets and templates are then
// found as on a device that is up to date. Used for the scenes of tools, and in tests.
class PackedContent {
 public:
  PackedContent();
  ~PackedContent();
  PackedContent(const PackedContent&) = delete;
  PackedContent& operator=(const PackedContent&) = delete;

  static std::filesystem::path Folder();       // the folder of the packed content, which lies beside the program
  static void Open(const std::string& scene);  // opens the scene's bundles, so that it can be loaded

 private:
  PatchManager patches_;
};
