#pragma once
#include <filesystem>

#include "core/patch_manager.h"

// As long as this object exists, the game finds its content without a patch server: in the bundles that lie beside the
// program after a build. Used by tests, and for scenes that only developers open.
class PackedContent {
 public:
  PackedContent();
  ~PackedContent();
  PackedContent(const PackedContent&) = delete;
  PackedContent& operator=(const PackedContent&) = delete;

  static std::filesystem::path Folder();  // the folder with these bundles, "content/patch" beside the program
  static void OpenBundlesOfScene(const std::string& scene);  // opens the bundles that Scenes::Load needs for this scene

 private:
  PatchManager patch_manager_;
};
