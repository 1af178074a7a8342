#pragma once
#include <filesystem>

#include "core/patch_manager.h"

// Opens the content bundles that the build has packed for the patch server, so that no patch server is needed. Assets
// and templates are found in them until this object is destroyed. Used by tests, and for scenes that only developers
// open.
class PackedContent {
 public:
  PackedContent();
  ~PackedContent();
  PackedContent(const PackedContent&) = delete;
  PackedContent& operator=(const PackedContent&) = delete;

  static std::filesystem::path Folder();  // the folder of the packed bundles, "content/patch" beside the program
  static void OpenScene(const std::string& scene);  // opens the bundles that Scenes::Load needs for this scene

 private:
  PatchManager patches_;
};
