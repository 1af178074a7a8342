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
  if (!sources_.emplace(path, Source{root, std::move(bytes)}).second)
    throw std::runtime_error("there are two of " + path);
  by_path_[WithoutExtension(path)].push_back(path);
}

void Packer::AddFilm(const std::string& path) {
  films_.insert(path);
  by_path_[WithoutExtension(path)].push_back(path);
}

bool Packer::Has(const std::string& path) const { return by_path_.contains(path); }

std::vector<std::string> Packer::AssetsNamedIn(const Source& source, std::string_view extension) const {
  std::vector<std::string> named;
  if (extension != ".template" && extension != ".scene" && extension != ".asset") return named;
  const std::string_view text = source.bytes;
  for (size_t begin = text.find('"'); begin != text.npos; begin = text.find('"', begin)) {
    const size_t end = text.find('"', ++begin);
    if (end == text.npos) break;
    if (const auto found = by_path_.find(text.substr(begin, end - begin)); found != by_path_.end())
      named.insert(named.end(), found->second.begin(), found->second.end());
    begin = end + 1;
  }
  return named;
}

void Packer::WriteBuiltIn(const std::vector<std::string>& beginnings, const std::filesystem::path& file) {
  std::vector<std::string> built_in;
  for (const auto& [path, source] : sources_) {
    const std::string full_path = FullPath(path, source.root);
    if (std::ranges::any_of(beginnings, [&](const std::string& beginning) { return full_path.starts_with(beginning); }))
      built_in.push_back(path);
  }
  for (size_t i = 0; i < built_in.size(); ++i) {
    Source& source = sources_[built_in[i]];
    if (std::exchange(source.built_in, true)) continue;
    for (const std::string& path : AssetsNamedIn(source, built_in[i].substr(built_in[i].rfind('.'))))
      built_in.push_back(path);
  }
  std::vector<PackedAsset> assets;
  for (const auto& [path, source] : sources_)
    if (source.built_in) assets.push_back({path, source.bytes});
  WriteFile(file, engine::PackBundle("built_in", assets));
}

void Packer::WriteBundles(const std::filesystem::path& folder) const {
  AssetLoadData database;
  std::map<std::string, std::vector<PackedAsset>> bundles;
  std::map<std::string, std::string> bundle_of;
  for (const auto& [path, source] : sources_) {
    if (!source.IsInBundles()) continue;
    const auto root = static_cast<int>(source.root);
    const size_t first = path.find('/'), second = first == path.npos ? first : path.find('/', first + 1);
    const std::string bundle = AssetPathData::MakeBundleName(root, first == path.npos ? "" : path.substr(0, first),
        second == path.npos ? "" : path.substr(first + 1, second - first - 1));
    const std::string full_path = FullPath(path, source.root);
    if (AssetPathData::IgnorePath(full_path) >= 0 ||
        !database.Add(root, bundle, path.substr(path.rfind('.')), full_path))
      throw std::runtime_error("no bundle can hold " + full_path);
    bundle_of[path] = database.List().back()->BundleName();
    bundles[bundle_of[path]].push_back({full_path, source.bytes});
  }
  for (const std::string& film : films_)
    database.Add(static_cast<int>(Root::Bundles), "", film.substr(film.rfind('.')), FullPath(film, Root::Bundles));
  bundles[AssetPathData::AssetLoadDataSerilaizeBundleName] = {
      {AssetPathData::AssetLoadDataSerilaizePath, database.ToBytes()}};

  engine::BundleManifest manifest;
  PatchHeader header;
  std::string revision;
  std::set<std::filesystem::path> written;
  const auto write = [&](const std::string& name, const std::string& bytes) {
    WriteFile(folder / name, bytes);
    written.insert(folder / name);
  };
  for (const auto& [name, assets] : bundles) {
    const std::string bytes = engine::PackBundle(name, assets);
    write(name, bytes);
    header.AddPatch(
        Patch::Create(name, Hash(bytes), engine::Bundle::Crc(bytes), static_cast<std::int64_t>(bytes.size())));
    revision += header.patch_list.back().hash;
    manifest.bundles.push_back({name, {}});
  }
  for (const auto& [path, source] : sources_) {
    if (!source.IsInBundles()) continue;
    const std::string& bundle = bundle_of[path];
    auto& dependencies =
        std::ranges::find(manifest.bundles, bundle, &engine::BundleManifest::Entry::name)->dependencies;
    for (const std::string& named : AssetsNamedIn(source, path.substr(path.rfind('.'))))
      if (const auto named_bundle = bundle_of.find(named); named_bundle != bundle_of.end() &&
                                                           named_bundle->second != bundle &&
                                                           !std::ranges::count(dependencies, named_bundle->second))
        dependencies.push_back(named_bundle->second);
  }
  const std::string manifest_name = "assetbundlemanifest";
  const std::string bytes =
      engine::PackBundle(manifest_name, {{std::string(engine::BundleManifest::AssetPath), engine::ToJson(manifest)}});
  write(manifest_name, bytes);
  header.patch_manifest = PatchManifest::Create(manifest_name, engine::Bundle::Crc(bytes));
  header.svn_rev = Hash(revision).substr(0, 8);
  write(AssetBundleManager::PATCH_HEADER_FN, engine::ToJson(header, true));

  for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
    if (file.is_regular_file() && !written.contains(file.path()) && file.path().extension() != ".mp4")
      std::filesystem::remove(file.path());
}

}  // namespace content
