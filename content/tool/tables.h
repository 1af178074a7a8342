#pragma once
// Whether the data tables fit together.
#include <functional>
#include <string>
#include <vector>

#include "engine/assets.h"

namespace content {

// Asked with the text of a table: a path, the short name of a template, or the name of a scene.
using HasAsset = std::function<bool(const std::string& name, engine::AssetKind kind)>;

// All that is wrong with the loaded tables, a line each: references that lead nowhere, lists that should run parallel,
// rows that a card, a pack or a class needs.
std::vector<std::string> CheckTables(const HasAsset& has_asset);
void CheckRules(std::vector<std::string>& faults);  // the part that is no plain reference

}  // namespace content
