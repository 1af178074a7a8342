#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "engine/bundle.h"

namespace content {

struct Drawing {
  std::string path;  // of the asset, with its extension
  std::string svg;
};

// Their PNG files, drawn on all cores. They stay in the folder, by their paths, and are drawn again when they changed.
std::vector<engine::PackedAsset> Rasterize(const std::vector<Drawing>& drawings, const std::filesystem::path& folder);

}  // namespace content
