#include "core/patch_header.h"

#include <algorithm>
#include <charconv>

#include "core/asset_bundle_manager.h"
#include "engine/device.h"
#include "engine/unicode.h"

template <>
void engine::Describe(PatchManifest& self, Description& description) {
  FIELDS(bundle_name, crc)
}
template <>
void engine::Describe(Patch& self, Description& description) {
  FIELDS(bundle_name, crc, hash, file_size, group_name)
}
RECORD(PatchHeader, client_version, svn_rev, patch_manifest, patch_list)

std::string PatchBase::GetBundleName() const { return AssetPathData::ToLower(bundle_name); }

std::string PatchBase::GetDownloadUrl_ServiceSystem(const std::string& server, const std::string& platform) const {
  std::string address = server;
  for (const std::string& part : {platform, engine::EscapeUri(GetBundleName(), "/")}) {
    if (part.empty()) continue;
    if (!address.ends_with('/')) address += '/';
    address += part;
  }
  return address;
}

bool PatchBase::HasSafeName() const {
  if (bundle_name.find_first_of("\\:") != std::string::npos) return false;
  for (size_t begin = 0; begin <= bundle_name.size();) {
    const size_t end = std::min(bundle_name.find('/', begin), bundle_name.size());
    const std::string_view part = std::string_view(bundle_name).substr(begin, end - begin);
    if (part.empty() || part == "." || part == "..") return false;
    begin = end + 1;
  }
  return true;
}

std::string PatchBase::GetBundleWriteFilePath() const {
  if (!HasSafeName()) throw std::runtime_error("unsafe name of a bundle: " + bundle_name);
  std::string folder = AssetBundleManager::packed_folder;
  if (folder.empty()) folder = engine::Device::data_folder + "/" + AssetBundleManager::AssetBundles_LocalDisk_DirName;
  return folder + "/" + bundle_name;
}

PatchManifest PatchManifest::Create(const std::string& bundle_name, std::uint32_t crc) { return {{bundle_name, crc}}; }

Patch Patch::Create(
    const std::string& bundle_name, const std::string& hash, std::uint32_t crc, std::int64_t file_size) {
  for (const std::string_view root : AssetPathData::AssetRootPathList)
    if (std::string group = AssetPathData::ToLower(root); bundle_name.starts_with(group))
      return {{bundle_name, crc}, hash, file_size, std::move(group)};
  throw std::runtime_error("not found group_name, from bundle_name:" + bundle_name);
}

Patch::Hash128 Patch::GetHash128() const {
  Hash128 value{};
  if (hash.size() != 32) return {};
  for (size_t half = 0; half < 2; ++half) {
    const char *begin = hash.data() + half * 16, *end = begin + 16;
    if (std::from_chars(begin, end, value[half], 16).ptr != end) return {};
  }
  return value;
}

// Returns a short code for the bundle. It consists of the first and last character of the group's name, the second and
// third character of the bundle's name, and the first two digits of the CRC. For example, the code is "a/ss12" for the
// bundle "assets/table/card_ab" in the group "assets/table/" with the CRC 1234.
std::string Patch::GetDisplayText_ForPatchDownload() const {
  std::string code;
  if (!group_name.empty()) code = {group_name.front(), group_name.back()};
  const size_t group_begin = bundle_name.find(group_name);
  const size_t start = group_begin == std::string::npos ? 0 : group_begin + 1;
  if (start < bundle_name.size()) code += bundle_name.substr(start, 2);
  return code + std::to_string(crc).substr(0, 2);
}

const Patch* PatchHeader::FindPatch(std::string_view bundle_name) const {
  const std::string name = AssetPathData::ToLower(bundle_name);
  const auto found = std::ranges::find(patch_list, name, &Patch::GetBundleName);
  return found == patch_list.end() ? nullptr : &*found;
}

List<Patch> PatchHeader::FindPatchList_ByGroupName(std::string_view group) const {
  const std::string name = AssetPathData::ToLower(group);
  List<Patch> found;
  std::ranges::copy_if(
      patch_list, std::back_inserter(found), [&](const Patch& patch) { return patch.group_name == name; });
  return found;
}
