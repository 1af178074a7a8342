#include "core/asset_path_data.h"

#include <algorithm>

#include "engine/bytes.h"

std::string AssetPathData::ToLower(std::string_view text) {
  std::string lower(text);
  for (char& letter : lower)
    if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter - 'A' + 'a');
  return lower;
}

// ---- one asset ----

static int IndexOfPrefix(std::span<const std::string_view> prefixes, std::string_view path) {
  const auto found = std::ranges::find_if(prefixes, [&](std::string_view prefix) { return path.starts_with(prefix); });
  return found == prefixes.end() ? -1 : static_cast<int>(found - prefixes.begin());
}

int AssetPathData::IsAssetDataPath(std::string_view path) { return IndexOfPrefix(AssetRootPathList, path); }
int AssetPathData::IgnorePath(std::string_view path) { return IndexOfPrefix(IgnoreList, path); }

int AssetPathData::IDX_Tagging_AssetExt(std::string_view ext) {
  const auto found = std::ranges::find(BundleTagExtDots, ext);
  return found == BundleTagExtDots.end() ? -1 : static_cast<int>(found - BundleTagExtDots.begin());
}

std::string AssetPathData::MakeBundleName(int root_idx, std::string_view folder, std::string_view subfolder) {
  std::string name(AssetRootPathList.at(static_cast<size_t>(root_idx)));
  name += folder;
  if (!subfolder.empty()) name.append("/").append(subfolder);
  return name;
}

AssetPathData::AssetPathData(int root_path_index, int bundle_path_length, std::string full_path)
    : RootPathIDX(root_path_index), BundlePathLen(bundle_path_length), FullPathWithExt(std::move(full_path)) {
  const std::string_view path = this->FullPathWithExt;
  const int root_index = IsAssetDataPath(path);
  const bool is_in_root_folder = root_index >= 0 && root_index == root_path_index;
  const bool has_extension = path.rfind('.') != path.npos;
  const bool has_bundle_path = bundle_path_length >= 0 && static_cast<size_t>(bundle_path_length) <= path.size();
  if (!is_in_root_folder || !has_extension || !has_bundle_path)
    throw std::runtime_error("invalid path of an asset: " + this->FullPathWithExt);
}

std::string AssetPathData::PathKey_ToLower() const {
  const size_t root_size = AssetRootPathList[RootPathIDX].size();
  return ToLower(std::string_view(FullPathWithExt).substr(root_size, FullPathWithExt.rfind('.') - root_size));
}

std::string AssetPathData::UniqueKey_ToLower() const {
  const size_t name_begin = FullPathWithExt.rfind('/') + 1;
  return ToLower(std::string_view(FullPathWithExt).substr(name_begin, FullPathWithExt.rfind('.') - name_begin));
}

const std::string& AssetPathData::BundleName() const {
  if (_PerfectBundleName.empty())
    _PerfectBundleName =
        ToLower(std::string_view(FullPathWithExt).substr(0, static_cast<size_t>(BundlePathLen))) + "_ab";
  return _PerfectBundleName;
}

std::string_view AssetPathData::AssetTypeExt() const {
  if (_ExtIDX < 0) _ExtIDX = IDX_Tagging_AssetExt(std::string_view(FullPathWithExt).substr(FullPathWithExt.rfind('.')));
  return _ExtIDX < 0 ? "" : BundleTagExtDots[_ExtIDX];
}

// ---- the list of all assets ----

bool AssetLoadData::Add(
    int root_idx, std::string_view bundle_path, std::string_view ext_with_dot, const std::string& full_path) {
  if (!AssetPathData::Is_Tagging_AssetExt(ext_with_dot)) return false;
  AssetPathDataList.push_back(
      std::make_shared<AssetPathData>(root_idx, static_cast<int>(bundle_path.size()), full_path));
  return true;
}

std::string AssetLoadData::ToBytes() const {
  engine::ByteWriter out;
  out.Number(static_cast<std::uint32_t>(AssetPathDataList.size()));
  for (const auto& entry : AssetPathDataList) {
    out.Number(std::int32_t{entry->RootPathIDX});
    out.Number(std::int32_t{entry->BundlePathLen});
    out.Text(entry->FullPathWithExt);
  }
  return std::move(out.bytes);
}

AssetLoadData AssetLoadData::FromBytes(std::string_view bytes) {
  AssetLoadData data;
  engine::ByteReader reader(bytes);
  for (auto count = reader.Number<std::uint32_t>(); count > 0; --count) {
    const auto root_index = reader.Number<std::int32_t>();
    const auto bundle_path_length = reader.Number<std::int32_t>();
    data.AssetPathDataList.push_back(
        std::make_shared<AssetPathData>(root_index, bundle_path_length, std::string(reader.Text())));
  }
  return data;
}

// ---- finding an asset ----

Shared<AssetPathData> AssetPathDataMulti::GetByExt(std::span<const std::string_view> extensions) const {
  for (const auto& entry : PathDatas)
    if (std::ranges::count(extensions, entry->AssetTypeExt())) return entry;
  return nullptr;
}

Shared<AssetPathData> AssetPathDataMulti::Get_AssetPathData(engine::AssetKind kind) const {
  static constexpr std::string_view Picture[] = {".png"}, Controller[] = {".controller"};
  if (PathDatas.size() == 1) return PathDatas[0];
  switch (kind) {
    case engine::AssetKind::Sprite:
    case engine::AssetKind::Texture: return GetByExt(Picture);
    // Always returns null, since the database lists no .controller files. So an animation is only found if no other
    // asset has the same key.
    case engine::AssetKind::Animation: return GetByExt(Controller);
    default: return GetByExt(engine::Extensions(kind));
  }
}

void QZ_AssetDatabase::AddPathData(Dictionary& dictionary, const std::string& key, const Shared<AssetPathData>& entry) {
  dictionary[key].PathDatas.push_back(entry);
}

void QZ_AssetDatabase::BuildDatabase(const AssetLoadData& data) {
  Clear();
  for (const auto& entry : data.AssetPathDataList) {
    AddPathData(PathKeyDic, entry->PathKey_ToLower(), entry);
    AddPathData(UniqueKeyDic, entry->UniqueKey_ToLower(), entry);
  }
  engine::NotifyAssetsChanged();
}

void QZ_AssetDatabase::Clear() {
  PathKeyDic.clear();
  UniqueKeyDic.clear();
  engine::NotifyAssetsChanged();
}

static Shared<AssetPathData> Find(
    const QZ_AssetDatabase::Dictionary& dictionary, std::string_view key, engine::AssetKind kind) {
  const auto found = dictionary.find(AssetPathData::ToLower(key));
  return found == dictionary.end() ? nullptr : found->second.Get_AssetPathData(kind);
}

Shared<AssetPathData> QZ_AssetDatabase::GetPathData_By_PathKey(std::string_view path, engine::AssetKind kind) const {
  return Find(PathKeyDic, path, kind);
}
Shared<AssetPathData> QZ_AssetDatabase::GetPathData_By_UniqueKey(std::string_view name, engine::AssetKind kind) const {
  return Find(UniqueKeyDic, name, kind);
}
