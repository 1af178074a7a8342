#pragma once
// The asset database lists the path and the bundle of each asset in the content bundles. It also lists the videos,
// which are separate files. The content tool writes the database, and the client reads it.
#include <array>
#include <unordered_map>

#include "engine/assets.h"
#include "engine/engine.h"

// The database's entry for one asset.
class AssetPathData {
 public:
  // The folders whose assets are packed into bundles.
  static constexpr std::array<std::string_view, 3> AssetRootPathList{
      "Assets/Table/", "Assets/Bundles/", "Assets/Table_origin/"};
  // The extensions of the files that the database can list.
  static constexpr std::array<std::string_view, 15> BundleTagExtDots{".asset", ".template", ".png", ".bytes", ".ogg",
      ".wav", ".mp3", ".xml", ".txt", ".mp4", ".scene", ".ttf", ".otf", ".json", ".jpg"};
  // Folders whose assets must not be packed, though they lie in a folder of AssetRootPathList.
  static constexpr std::array<std::string_view, 4> IgnoreList{"Assets/Bundles/Animation/", "Assets/Bundles/Materials/",
      "Assets/Bundles/Models_Resource/", "Assets/Bundles/XWeaponTrail/"};
  // The bundle that contains the database itself.
  static constexpr const char* AssetLoadDataSerilaizeBundleName = "assets/table/assetpathdatabase_ab";
  // The database's path in this bundle.
  static constexpr const char* AssetLoadDataSerilaizePath = "Assets/Table/AssetPathDatabase/AssetPathDataList.bytes";

  static std::string_view PatchGroupName_Table() { return AssetRootPathList[0]; }
  // Despite its name, this function has nothing to do with tests. It returns "Assets/Bundles/".
  static std::string_view PatchGroupName_Test() { return AssetRootPathList[1]; }

  static std::string ToLower(std::string_view text);

  // These functions return the index of the matching entry in a list, or -1 if no entry matches.
  static int IsAssetDataPath(std::string_view path);      // index in AssetRootPathList
  static int IgnorePath(std::string_view path);           // index in IgnoreList
  static int IDX_Tagging_AssetExt(std::string_view ext);  // index in BundleTagExtDots

  static bool Is_Tagging_AssetExt(std::string_view ext) { return IDX_Tagging_AssetExt(ext) >= 0; }
  // Returns the folder whose assets form a bundle, such as "Assets/Bundles/UI", and not the name of the bundle.
  static std::string MakeBundleName(int root_idx, std::string_view folder, std::string_view subfolder);

  // Throws if full_path does not begin with the folder AssetRootPathList[root_path_index], has no extension, or is
  // shorter than bundle_path_length.
  AssetPathData(int root_path_index, int bundle_path_length, std::string full_path);

  const int RootPathIDX;    // index in AssetRootPathList
  const int BundlePathLen;  // BundleName is made from the first BundlePathLen letters of the path
  const std::string FullPathWithExt;

  std::string PathKey_ToLower() const;    // the path in lower case, without its root folder and extension
  std::string UniqueKey_ToLower() const;  // the file name in lower case, without its extension
  const std::string& BundleName() const;
  std::string_view AssetTypeExt() const;

 private:
  mutable int _ExtIDX = -1;
  mutable std::string _PerfectBundleName;
};

// The list of all entries, which is stored in a bundle of its own.
class AssetLoadData {
 public:
  ::List<Shared<AssetPathData>> AssetPathDataList;

  // Adds nothing and returns false if the extension is not in BundleTagExtDots.
  bool Add(int root_idx, std::string_view bundle_path, std::string_view ext_with_dot, const std::string& full_path);
  void Clear() { AssetPathDataList.clear(); }
  const ::List<Shared<AssetPathData>>& GetAssetPathDataList() const { return AssetPathDataList; }
  const ::List<Shared<AssetPathData>>& List() const { return AssetPathDataList; }

  std::string ToBytes() const;
  static AssetLoadData FromBytes(std::string_view bytes);  // throws if the data is damaged
};

// The entries that share a key, such as a template and a picture of the same name.
class AssetPathDataMulti {
 public:
  List<Shared<AssetPathData>> PathDatas;

  // Returns the first entry of this kind, or null if there is none. But if there is only one entry, returns it even if
  // it is of another kind.
  Shared<AssetPathData> Get_AssetPathData(engine::AssetKind kind) const;
  Shared<AssetPathData> Get_SceneAsset() const { return Get_AssetPathData(engine::AssetKind::Scene); }

 private:
  Shared<AssetPathData> GetByExt(std::span<const std::string_view> extensions) const;
};

// Finds entries by path or by name.
class QZ_AssetDatabase {
 public:
  using Dictionary = std::unordered_map<std::string, AssetPathDataMulti>;
  Dictionary PathKeyDic, UniqueKeyDic;

  void BuildDatabase(const AssetLoadData& data);
  void Clear();
  // These functions ignore case, and return null if no entry matches.
  Shared<AssetPathData> GetPathData_By_PathKey(std::string_view path, engine::AssetKind kind) const;
  Shared<AssetPathData> GetPathData_By_UniqueKey(std::string_view name, engine::AssetKind kind) const;
  Shared<AssetPathData> GetScenePathData(std::string_view scene_name) const {
    return GetPathData_By_UniqueKey(scene_name, engine::AssetKind::Scene);
  }
  static void AddPathData(Dictionary& dictionary, const std::string& key, const Shared<AssetPathData>& entry);
};
