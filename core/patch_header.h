#pragma once
// Patch headers are lists of content bundles. The header of the patch server lists all bundles, and the header of a
// device lists the bundles that this device has.
#include <array>
#include <cstdint>

#include "engine/engine.h"

// A file on the patch server.
struct PatchBase {
  std::string bundle_name;  // in lower case; also the file's relative path on the server and on the device
  std::uint32_t crc = 0;

  std::string GetBundleName() const;
  std::uint32_t GetCrc() const { return crc; }
  std::string GetDownloadUrl_ServiceSystem(const std::string& server, const std::string& platform) const;
  std::string GetBundleWriteFilePath() const;  // the path on the device; throws if the name is not safe
  // Returns false if the server sent a name that could lead out of the folder of bundles, such as "../x".
  bool HasSafeName() const;
};

// The bundle that contains the manifest, which lists the dependencies of all other bundles.
struct PatchManifest : PatchBase {
  static PatchManifest Create(const std::string& bundle_name, std::uint32_t crc);
};

// A content bundle.
struct Patch : PatchBase {
  using Hash128 = std::array<std::uint64_t, 2>;

  std::string hash;  // 32 hexadecimal digits
  std::int64_t file_size = 0;
  std::string group_name;  // the folder of AssetPathData::AssetRootPathList that contains the bundle, in lower case

  // Throws if the name does not begin with a folder of AssetRootPathList.
  static Patch Create(
      const std::string& bundle_name, const std::string& hash, std::uint32_t crc, std::int64_t file_size);

  bool IsValid() const { return !bundle_name.empty() && !hash.empty() && crc != 0; }
  Hash128 GetHash128() const;  // 0 if `hash` is malformed
  std::int64_t GetFileSize() const { return file_size; }
  const std::string& GetGroupName_ToLower() const { return group_name; }
  std::string GetDisplayText_ForPatchDownload() const;  // a short code in place of the long name, such as "a/ss12"
};

struct PatchHeader {
  static constexpr const char* CONFIG_KEY = "PatchHeader";

  std::string client_version;  // not used
  std::string svn_rev;         // despite its name, the version of the whole content
  std::optional<PatchManifest> patch_manifest;
  List<Patch> patch_list;

  // These three functions read, replace and delete the header that is stored on the device.
  static Shared<PatchHeader> Load();  // returns an empty header if none is stored or the stored one can't be read
  static void Save(const PatchHeader& header);
  static void Delete();
  // These two functions change this header, and then store it on the device.
  void UpdateAndSave_SuccessPatch(Patch patch);        // records that the device has the bundle
  void RemoveAndSave(const std::string& bundle_name);  // records that the device no longer has the bundle

  const Patch* FindPatch(std::string_view bundle_name) const;  // ignores case; null if the bundle is not listed
  List<Patch> FindPatchList_ByGroupName(std::string_view group) const;
  List<Patch> GetPatchList() const { return patch_list; }
  void AddPatch(const Patch& patch) { patch_list.push_back(patch); }
  void ClearPatchList() { patch_list.clear(); }
};
