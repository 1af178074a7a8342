#pragma once
// Makes pictures and sounds from their sources, on all processor cores. Stores the results, so that the next run makes
// only the assets whose sources have changed.
#include <filesystem>
#include <string>
#include <vector>

#include "engine/bundle.h"

namespace content {

struct Recipe {
  std::string path;         // the path of the asset, with extension
  std::string source_data;  // the data of an SVG or PNG picture, or the notes of a sound
  std::string (*make)(const std::string& source_data);
};

// Returns an asset for each recipe, in the same order. Stores them in `folder` under their paths, and deletes the
// assets of earlier runs that have no recipe any more.
std::vector<engine::PackedAsset> MakeAssets(const std::vector<Recipe>& recipes, const std::filesystem::path& folder);

}  // namespace content
