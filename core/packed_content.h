#pragma once
#include <filesystem>

#include "core/patch_manager.h"

// What the build packed for the patch server, opened where it lies: paths and names of templates lead into its bundles,
// as on a device that is up to date. For the scenes of tools, and for tests.
class PackedContent {
 public:
  PackedContent();
  ~PackedContent();
  PackedContent(const PackedContent&) = delete;
  PackedContent& operator=(const PackedContent&) = delete;

  static std::filesystem::path Folder();       // beside the program
  static void Open(const std::string& scene);  // so that it can be loaded

 private:
  PatchManager patches_;
};
