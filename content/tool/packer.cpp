#include "content/tool/packer.h"

#include <algorithm>

#include <fmt/format.h>

#include "content/tool/files.h"
#include "core/asset_bundle_manager.h"
#include "core/asset_path_data.h"
#include "core/patch_header.h"

namespace content {

using engine::PackedAsset;

static std::string FullPath(const std::string& path, Packer::Root root) {
  return std::string(AssetPathData::AssetRootPathList[static_cast<size_t>(root)]) + path;
}

static std::string WithoutExtension(const std::string& path) { return path.substr(0, path.rfind('.')); }
static std::string ExtensionOf(const std::string& path) { return path.substr(path.rfind('.')); }  // with the dot

// Returns the folder whose assets are packed into the same bundle as this asset. It consists of the root and the first
// two folders of `path`, or fewer if `path` has fewer.
static std::string BundlePathOf(const std::string& path, Packer::Root root) {
  std::array<std::string, 2> folders;
  size_t begin = 0;
  for (std::string& folder : folders) {
    const size_t slash = path.find('/', begin);
    if (slash == path.npos) break;
    folder = path.substr(begin, slash - begin);
    begin = slash + 1;
  }
  return AssetPathData::MakeBundleName(static_cast<int>(root), folders[0], folders[1]);
}

void Packer::Add(const std::string& path, std::string bytes, Root root) {
  if (!assets_.emplace(path, Asset{root, std::move(bytes)}).second)
    throw std::runtime_error("two assets have the path " + path);
  paths_by_reference_[WithoutExtension(path)].push_back(path);
}

void Packer::AddFilm(const std::string& path) {
  films_.insert(path);
  paths_by_reference_[WithoutExtension(path)].push_back(path);
}

bool Packer::Has(const std::string& path_without_extension) const {
  return paths_by_reference_.contains(path_without_extension);
}

std::vector<std::string> Packer::FindUsedAssets(const std::string& path, const Asset& asset) const {
  std::vector<std::string> used_paths;
  const std::string extension = ExtensionOf(path);
  if (extension != ".template" && extension != ".scene" && extension != ".asset") return used_paths;
  const std::string_view text = asset.bytes;
  size_t opening_quote = text.find('"');
  while (opening_quote != text.npos) {
    const size_t begin = opening_quote + 1, end = text.find('"', begin);
    if (end == text.npos) break;
    const auto found = paths_by_reference_.find(text.substr(begin, end - begin));
    if (found != paths_by_reference_.end())
      used_paths.insert(used_paths.end(), found->second.begin(), found->second.end());
    opening_quote = text.find('"', end + 1);
  }
  return used_paths;
}

void Packer::WriteBuiltIn(const std::vector<std::string>& path_prefixes, const std::filesystem::path& file) {
  std::vector<std::string> built_in;
  for (auto& [path, asset] : assets_) {
    const std::string full_path = FullPath(path, asset.root);
    if (std::ranges::none_of(path_prefixes, [&](const std::string& prefix) { return full_path.starts_with(prefix); }))
      continue;
    built_in.push_back(path);
    asset.is_in_bundles = asset.root == Root::Table;  // tables are also in the bundles, so that patches can change them
  }
  for (size_t i = 0; i < built_in.size(); ++i) {
    const auto found = assets_.find(built_in[i]);
    if (found == assets_.end()) continue;  // a film; clients always load films from the patch server
    Asset& asset = found->second;
    if (std::exchange(asset.is_built_in, true)) continue;
    for (const std::string& used_path : FindUsedAssets(found->first, asset)) built_in.push_back(used_path);
  }
  std::vector<PackedAsset> packed;
  for (const auto& [path, asset] : assets_)
    if (asset.is_built_in) packed.push_back({path, asset.bytes});
  WriteFile(file, engine::PackBundle("built_in", packed));
}

// Deletes the files that earlier runs have written. Keeps the films, which another program has stored in the folder.
static void DeleteOldFiles(const std::filesystem::path& folder, const std::set<std::filesystem::path>& written_files) {
  for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
    if (file.is_regular_file() && !written_files.contains(file.path()) && file.path().extension() != ".mp4")
      std::filesystem::remove(file.path());
}

void Packer::WriteBundles(const std::filesystem::path& folder) const {
  AssetLoadData database;
  std::map<std::string, std::vector<PackedAsset>> bundles;
  std::map<std::string, std::string> bundle_of_asset;  // name of each asset's bundle, by the asset's path
  for (const auto& [path, asset] : assets_) {
    if (!asset.is_in_bundles) continue;
    const std::string full_path = FullPath(path, asset.root);
    if (AssetPathData::IgnorePath(full_path) >= 0 ||
        !database.Add(static_cast<int>(asset.root), BundlePathOf(path, asset.root), ExtensionOf(path), full_path))
      throw std::runtime_error("the game does not load files with this folder or extension: " + full_path);
    bundle_of_asset[path] = database.List().back()->BundleName();
    bundles[bundle_of_asset[path]].push_back({full_path, asset.bytes});
  }
  for (const std::string& film : films_)
    database.Add(static_cast<int>(Root::Bundles), "", ExtensionOf(film), FullPath(film, Root::Bundles));
  bundles[AssetPathData::AssetLoadDataSerilaizeBundleName] = {
      {AssetPathData::AssetLoadDataSerilaizePath, database.ToBytes()}};

  engine::BundleManifest manifest;
  PatchHeader header;
  std::string all_hashes;
  std::set<std::filesystem::path> written_files;
  const auto write = [&](const std::string& name, const std::string& bytes) {
    WriteFile(folder / name, bytes);
    written_files.insert(folder / name);
  };
  for (const auto& [name, assets] : bundles) {
    const std::string bytes = engine::PackBundle(name, assets);
    write(name, bytes);
    header.AddPatch(
        Patch::Create(name, Hash(bytes), engine::Bundle::Crc(bytes), static_cast<std::int64_t>(bytes.size())));
    all_hashes += header.patch_list.back().hash;
    manifest.bundles.push_back({name, {}});
  }
  AddDependencies(manifest, bundle_of_asset);
  const std::string manifest_name = "assetbundlemanifest";
  const std::string bytes =
      engine::PackBundle(manifest_name, {{std::string(engine::BundleManifest::AssetPath), engine::ToJson(manifest)}});
  write(manifest_name, bytes);
  header.patch_manifest = PatchManifest::Create(manifest_name, engine::Bundle::Crc(bytes));
  header.svn_rev = Hash(all_hashes).substr(0, 8);  // the version of the whole content
  write(AssetBundleManager::PATCH_HEADER_FN, engine::ToJson(header, true));
  DeleteOldFiles(folder, written_files);
}

void Packer::AddDependencies(
    engine::BundleManifest& manifest, const std::map<std::string, std::string>& bundle_of_asset) const {
  for (const auto& [path, bundle] : bundle_of_asset) {
    auto& dependencies =
        std::ranges::find(manifest.bundles, bundle, &engine::BundleManifest::Entry::name)->dependencies;
    for (const std::string& used_path : FindUsedAssets(path, assets_.at(path))) {
      const auto used_bundle = bundle_of_asset.find(used_path);
      if (used_bundle == bundle_of_asset.end() || used_bundle->second == bundle) continue;
      if (!std::ranges::count(dependencies, used_bundle->second)) dependencies.push_back(used_bundle->second);
    }
  }
}

}  // namespace content
