#pragma once
// Finds mistakes in the data tables.
#include <functional>
#include <string>
#include <vector>

#include "engine/assets.h"

namespace content {

// Returns whether an asset exists. `name` is an asset's path, a template's file name or a scene's name.
using HasAsset = std::function<bool(const std::string& name, engine::AssetKind kind)>;

// Returns all mistakes in the loaded tables, a line each.
std::vector<std::string> CheckTables(const HasAsset& has_asset);
// The part of CheckTables that checks what the game needs in the tables, such as a row for each level of a card. Adds a
// line to `faults` for each mistake.
void CheckRules(std::vector<std::string>& faults);

}  // namespace content
