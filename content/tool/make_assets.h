#pragma once
// Makes pictures and sounds from their sources, on all cores. Keeps them for the next run, which makes only those whose
// source has changed.
#include <filesystem>
#include <string>
#include <vector>

#include "engine/bundle.h"

namespace content {

struct Recipe {
  std::string path;    // of the asset, with its extension
  std::string source;  // the picture as SVG or PNG, or the notes of the sound
  std::string (*make)(const std::string& source);
};

// Returns an asset for each recipe, in the same order. Stores them in `folder` under their paths, and deletes the
// assets of earlier runs that have no recipe any more.
std::vector<engine::PackedAsset> MakeAssets(const std::vector<Recipe>& recipes, const std::filesystem::path& folder);

}  // namespace content
