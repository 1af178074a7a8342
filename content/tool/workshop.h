#pragma once
// Pictures and sounds are made from texts, on all cores, and only when their text has changed.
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

// The files stay in the folder, by their paths, where one can look at them.
std::vector<engine::PackedAsset> Make(const std::vector<Recipe>& recipes, const std::filesystem::path& folder);

std::string ToPng(const std::string& svg);

}  // namespace content
