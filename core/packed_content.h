#pragma once
#include <filesystem>

#include "core/patch_manager.h"

// While a PackedContent exists, the game loads its content from the bundles that the build has made, and needs no patch
// server. Used by tests, and for scenes that only developers open.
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
