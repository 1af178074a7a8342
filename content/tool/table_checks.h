#pragma once
// Finds mistakes in the data tables.
#include <functional>
#include <string>
#include <vector>

#include "engine/assets.h"

namespace content {

// Returns whether an asset of this kind exists. `name` is the name of a scene, the path or the file name of a template,
// or the path of any other asset.
using HasAsset = std::function<bool(const std::string& name, engine::AssetKind kind)>;

// Returns all mistakes in the loaded tables, a line each.
std::vector<std::string> CheckTables(const HasAsset& has_asset);
// The part of CheckTables that checks whether the tables contain all rows and values that the game needs, such as a row
// for each level of a card. Adds a line to `faults` for each mistake.
void CheckRequirements(std::vector<std::string>& faults);

}  // namespace content
