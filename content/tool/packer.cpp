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

void Packer::Add(const std::string& path, std::string bytes, Root root) {
  if (!assets_.emplace(path, Asset{root, std::move(bytes)}).second)
    throw std::runtime_error("there are two of " + path);
  paths_by_reference_[WithoutExtension(path)].push_back(path);
}

void Packer::AddFilm(const std::string& path) {
  films_.insert(path);
  paths_by_reference_[WithoutExtension(path)].push_back(path);
}

bool Packer::Has(const std::string& path_without_extension) const {
  return paths_by_reference_.contains(path_without_extension);
}

std::vector<std::string> Packer::FindReferences(const Asset& asset, std::string_view extension) const {
  std::vector<std::string> references;
  if (extension != ".template" && extension != ".scene" && extension != ".asset") return references;
  const std::string_view text = asset.bytes;
  for (size_t begin = text.find('"'); begin != text.npos; begin = text.find('"', begin)) {
    const size_t end = text.find('"', ++begin);
    if (end == text.npos) break;
    if (const auto found = paths_by_reference_.find(text.substr(begin, end - begin));
        found != paths_by_reference_.end())
      references.insert(references.end(), found->second.begin(), found->second.end());
    begin = end + 1;
  }
  return references;
}

void Packer::WriteBuiltIn(const std::vector<std::string>& path_prefixes, const std::filesystem::path& file) {
  std::vector<std::string> built_in;
  for (const auto& [path, asset] : assets_) {
    const std::string full_path = FullPath(path, asset.root);
    if (std::ranges::any_of(path_prefixes, [&](const std::string& prefix) { return full_path.starts_with(prefix); }))
      built_in.push_back(path);
  }
  for (size_t i = 0; i < built_in.size(); ++i) {
    Asset& asset = assets_[built_in[i]];
    if (std::exchange(asset.is_built_in, true)) continue;
    for (const std::string& path : FindReferences(asset, built_in[i].substr(built_in[i].rfind('.'))))
      built_in.push_back(path);
  }
  std::vector<PackedAsset> packed;
  for (const auto& [path, asset] : assets_)
    if (asset.is_built_in) packed.push_back({path, asset.bytes});
  WriteFile(file, engine::PackBundle("built_in", packed));
}

void Packer::WriteBundles(const std::filesystem::path& folder) const {
  AssetLoadData database;
  std::map<std::string, std::vector<PackedAsset>> bundles;
  std::map<std::string, std::string> bundle_names;  // by the path of an asset
  for (const auto& [path, asset] : assets_) {
    if (!asset.IsInBundles()) continue;
    const auto root = static_cast<int>(asset.root);
    const size_t first_slash = path.find('/'),
                 second_slash = first_slash == path.npos ? first_slash : path.find('/', first_slash + 1);
    const std::string bundle =
        AssetPathData::MakeBundleName(root, first_slash == path.npos ? "" : path.substr(0, first_slash),
            second_slash == path.npos ? "" : path.substr(first_slash + 1, second_slash - first_slash - 1));
    const std::string full_path = FullPath(path, asset.root);
    if (AssetPathData::IgnorePath(full_path) >= 0 ||
        !database.Add(root, bundle, path.substr(path.rfind('.')), full_path))
      throw std::runtime_error("no bundle can hold " + full_path);
    bundle_names[path] = database.List().back()->BundleName();
    bundles[bundle_names[path]].push_back({full_path, asset.bytes});
  }
  for (const std::string& film : films_)
    database.Add(static_cast<int>(Root::Bundles), "", film.substr(film.rfind('.')), FullPath(film, Root::Bundles));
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
  for (const auto& [path, asset] : assets_) {
    if (!asset.IsInBundles()) continue;
    const std::string& bundle = bundle_names[path];
    auto& dependencies =
        std::ranges::find(manifest.bundles, bundle, &engine::BundleManifest::Entry::name)->dependencies;
    for (const std::string& reference : FindReferences(asset, path.substr(path.rfind('.'))))
      if (const auto other_bundle = bundle_names.find(reference);
          other_bundle != bundle_names.end() && other_bundle->second != bundle &&
          !std::ranges::count(dependencies, other_bundle->second))
        dependencies.push_back(other_bundle->second);
  }
  const std::string manifest_name = "assetbundlemanifest";
  const std::string bytes =
      engine::PackBundle(manifest_name, {{std::string(engine::BundleManifest::AssetPath), engine::ToJson(manifest)}});
  write(manifest_name, bytes);
  header.patch_manifest = PatchManifest::Create(manifest_name, engine::Bundle::Crc(bytes));
  header.svn_rev = Hash(all_hashes).substr(0, 8);
  write(AssetBundleManager::PATCH_HEADER_FN, engine::ToJson(header, true));

  for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
    if (file.is_regular_file() && !written_files.contains(file.path()) && file.path().extension() != ".mp4")
      std::filesystem::remove(file.path());
}

}  // namespace content
