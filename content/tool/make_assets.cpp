#include "content/tool/make_assets.h"

#include <atomic>
#include <map>
#include <mutex>
#include <thread>

#include <fmt/format.h>

#include "content/tool/files.h"

namespace content {

using SourceHashes = engine::StringMap<std::string>;  // by asset path; each hash covers the source and ToolVersion

// Calls `make` for each recipe, on several threads. `make` returns the asset's bytes. Throws after all calls if some of
// them have failed.
static std::vector<engine::PackedAsset> MakeInParallel(const std::vector<Recipe>& recipes, const auto& make) {
  std::vector<engine::PackedAsset> assets(recipes.size());
  std::atomic<size_t> next_recipe = 0;
  std::mutex faults_mutex;
  std::string faults;
  const auto make_remaining = [&] {
    for (size_t i = next_recipe++; i < recipes.size(); i = next_recipe++) {
      try {
        assets[i] = {recipes[i].path, make(recipes[i])};
      } catch (const std::exception& fault) {
        const std::lock_guard lock(faults_mutex);
        faults += fmt::format("{}: {}\n", recipes[i].path, fault.what());
      }
    }
  };
  {  // at the end of this block, the destructors of the threads wait until all assets are made
    std::vector<std::jthread> threads(std::max(1u, std::thread::hardware_concurrency()));
    for (std::jthread& thread : threads) thread = std::jthread(make_remaining);
  }
  if (!faults.empty()) throw std::runtime_error(faults);
  return assets;
}

std::vector<engine::PackedAsset> MakeAssets(const std::vector<Recipe>& recipes, const std::filesystem::path& folder) {
  // Increase this when a change of the tool alters the assets. The next run then makes all assets again.
  constexpr std::string_view ToolVersion = "7";
  const std::filesystem::path hashes_file = folder / "index.json";
  // The hashes of the assets from earlier runs, except those whose source has changed.
  std::map<std::string, std::string> valid_hashes;
  if (std::filesystem::exists(hashes_file))
    for (auto& [path, hash] : engine::FromJson<SourceHashes>(ReadFile(hashes_file))) valid_hashes[path] = hash;
  SourceHashes new_hashes;
  for (const Recipe& recipe : recipes) {
    const std::string hash = Hash(recipe.source_data + std::string(ToolVersion));
    new_hashes.emplace_back(recipe.path, hash);
    if (const auto old = valid_hashes.find(recipe.path); old != valid_hashes.end() && old->second != hash)
      valid_hashes.erase(old);
  }
  // Removes the hashes of changed assets from the file before these assets are made. Suppose that this run is
  // interrupted after it has written a new asset, and that the source is then changed back. If the old hash were still
  // in the file, the next run would mistake the new asset for the old one.
  WriteFile(hashes_file, engine::ToJson(SourceHashes(valid_hashes.begin(), valid_hashes.end()), true));

  // Returns the file of an earlier run if the source has not changed since then. Otherwise makes and stores the asset.
  const auto make_or_read = [&](const Recipe& recipe) {
    const std::filesystem::path file = folder / recipe.path;
    const bool is_unchanged = valid_hashes.contains(recipe.path);
    if (is_unchanged && std::filesystem::exists(file)) return ReadFile(file);
    std::string bytes = recipe.make(recipe.source_data);
    WriteFile(file, bytes);
    return bytes;
  };
  std::vector<engine::PackedAsset> assets = MakeInParallel(recipes, make_or_read);

  std::map<std::string, std::string> without_recipe = std::move(valid_hashes);
  for (const auto& [path, _] : new_hashes) without_recipe.erase(path);
  for (const auto& [path, _] : without_recipe) std::filesystem::remove(folder / path);
  WriteFile(hashes_file, engine::ToJson(new_hashes, true));
  return assets;
}

}  // namespace content
