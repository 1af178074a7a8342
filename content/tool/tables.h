#pragma once
// Checks whether the data tables fit together.
#include <functional>
#include <string>
#include <vector>

#include "engine/assets.h"

namespace content {

// Returns whether an asset exists. The name is as in the tables: a path, a template's short name, or a scene's name.
using HasAsset = std::function<bool(const std::string& name, engine::AssetKind kind)>;

// Returns all faults of the loaded tables, a line each: references that lead nowhere, parallel lists of different
// length, and missing rows that a card, a pack or a class needs.
std::vector<std::string> CheckTables(const HasAsset& has_asset);
void CheckRules(std::vector<std::string>& faults);  // all faults except wrong references

}  // namespace content
