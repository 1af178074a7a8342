#pragma once
// Makes pictures and sounds from their texts, on all cores, and only if a text has changed.
#include <filesystem>
#include <string>
#include <vector>

#include "engine/bundle.h"

namespace content {

struct Recipe {
  std::string path;  // of the asset, with its extension
  std::string text;
  std::string (*make)(const std::string& text);
};

// Keeps the files in the folder, by their paths, for the next run and to look at.
std::vector<engine::PackedAsset> Make(const std::vector<Recipe>& recipes, const std::filesystem::path& folder);

std::string ToPng(const std::string& svg);

}  // namespace content
