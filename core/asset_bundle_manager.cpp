#include "core/asset_bundle_manager.h"

#include "core/patch_manager.h"

using engine::AssetKind, engine::AssetRef, engine::Bundle;

namespace AssetBundles {

Ref<Bundle> AssetBundleManager::LoadFromFile(const std::string& file, std::uint32_t crc) {
  try {
    return &Bundle::Open(file, crc);
  } catch (const std::exception& fault) {
    engine::LogError(fault.what());
    return nullptr;
  }
}

// ---- assets ----

AssetBundleManagerCore::AssetBundleManagerCore() {
  engine::find_in_bundles = [](std::string_view path, AssetKind kind) {
    // Some paths begin with a root folder, such as "Assets/Bundles/". LoadAsset expects them without it.
    if (const int root_index = AssetPathData::IsAssetDataPath(path); root_index >= 0)
      path.remove_prefix(AssetPathData::AssetRootPathList[root_index].size());
    return AssetBundleManager::Instance().Core.LoadAsset(path, kind);
  };
}

void AssetBundleManagerCore::SetupPreBuiltAssetPathData() {
  const Ref<Bundle> bundle = LoadBundle(AssetPathData::AssetLoadDataSerilaizeBundleName);
  if (!bundle) return;
  if (const AssetRef stored = bundle->Load(AssetPathData::AssetLoadDataSerilaizePath, AssetKind::Text))
    mAssetDatabase.BuildDatabase(AssetLoadData::FromBytes(stored->bytes));
}

AssetRef AssetBundleManagerCore::LoadAsset(std::string_view path, AssetKind kind) {
  return LoadAsset_FromPathData(mAssetDatabase.GetPathData_By_PathKey(path, kind).get(), kind);
}

AssetRef AssetBundleManagerCore::LoadAsset_FromUniqueName(std::string_view name, AssetKind kind) {
  return LoadAsset_FromPathData(mAssetDatabase.GetPathData_By_UniqueKey(name, kind).get(), kind);
}

AssetRef AssetBundleManagerCore::LoadAsset_FromPathData(const AssetPathData* data, AssetKind kind) {
  if (!data) return nullptr;
  LoadBundle_WithAllDependencies(data->BundleName());
  const Ref<Bundle> bundle = FindLoaded(data->BundleName());
  return bundle ? bundle->Load(data->FullPathWithExt, kind) : nullptr;
}

std::string AssetBundleManagerCore::GetFullPathWithExt_By_PathKey(std::string_view path, AssetKind kind) const {
  const Shared<AssetPathData> found = mAssetDatabase.GetPathData_By_PathKey(path, kind);
  return found ? found->FullPathWithExt : "";
}

std::string AssetBundleManagerCore::FindAssetBundleName_FromUniqueAssetName(std::string_view scene_name) const {
  const Shared<AssetPathData> found = mAssetDatabase.GetScenePathData(scene_name);
  return found ? found->BundleName() : "";
}

std::string AssetBundleManagerCore::GetSceneAssetFullPath(std::string_view scene_name) const {
  const Shared<AssetPathData> found = mAssetDatabase.GetScenePathData(scene_name);
  return found ? found->FullPathWithExt : "";
}

// ---- bundles ----

List<std::string> AssetBundleManagerCore::GetAllDependencies(const std::string& bundle_name, bool include_self) const {
  if (!BundleManifest) return {};
  List<std::string> names = BundleManifest->AllDependencies(bundle_name);
  if (include_self && !std::ranges::count(names, bundle_name)) names.push_back(bundle_name);
  return names;
}

// Caches the names, since they are needed for every asset that is loaded. A new manifest empties the cache.
const List<std::string>& AssetBundleManagerCore::NamesOfBundleAndDependencies(const std::string& bundle_name) {
  if (cached_manifest_ != BundleManifest) {
    cached_names_.clear();
    cached_manifest_ = BundleManifest;
  }
  const auto [entry, is_new] = cached_names_.try_emplace(bundle_name);
  if (is_new) entry->second = GetAllDependencies(bundle_name, /*include_self=*/true);
  return entry->second;
}

Ref<Bundle> AssetBundleManagerCore::FindLoaded(const std::string& bundle_name) const {
  const auto found = LoadedAssetBundles.find(bundle_name);
  return found == LoadedAssetBundles.end() ? nullptr : found->second;
}

std::string AssetBundleManagerCore::GetBundleFilePath_FromLocalDisk(const Patch* patch) {
  if (!patch || !patch->HasSafeName()) return "";
  const PatchBase in_lower_case{patch->GetBundleName()};  // as the file on the device is named
  return in_lower_case.GetBundleWriteFilePath();
}

static const Patch* FindPatch(const std::string& bundle_name) {
  return PatchManager::current ? PatchManager::current->FindPatch_InNewPatchHeader(bundle_name) : nullptr;
}

Ref<Bundle> AssetBundleManagerCore::LoadBundle(const std::string& bundle_name) {
  if (const Ref<Bundle> loaded = FindLoaded(bundle_name)) return loaded;
  const Patch* patch = FindPatch(bundle_name);
  if (!patch) return nullptr;
  const Ref<Bundle> bundle = AssetBundleManager::LoadFromFile(GetBundleFilePath_FromLocalDisk(patch), patch->crc);
  if (bundle)
    AddToLoadedAssetBundle(bundle->name(), bundle);
  else
    PatchManager::current->ForgetBundle(bundle_name);
  return bundle;
}

bool AssetBundleManagerCore::LoadBundle_WithAllDependencies(const std::string& bundle_name) {
  bool all_loaded = true;
  for (const std::string& name : NamesOfBundleAndDependencies(bundle_name)) all_loaded &= bool(LoadBundle(name));
  return all_loaded;
}

Routine AssetBundleManagerCore::LoadBundleAsync(
    std::string bundle_name, Progress progress, Action<Ref<Bundle>> completion) {
  const Patch* patch = FindPatch(bundle_name);
  if (!patch) {
    completion(nullptr);
    co_return;
  }
  const Shared<engine::BundleLoad> load = Bundle::OpenOverFrames(GetBundleFilePath_FromLocalDisk(patch), patch->crc);
  while (!load->done) {
    progress(load->progress);
    co_await NextFrame{};
  }
  progress(1);
  if (load->bundle)
    AddToLoadedAssetBundle(load->bundle->name(), load->bundle);
  else if (PatchManager::current)
    PatchManager::current->ForgetBundle(bundle_name);
  completion(load->bundle);
}

Routine AssetBundleManagerCore::LoadBundle_WithAllDependencies_Async(
    std::string bundle_name, Progress progress, Action<bool> completion) {
  const List<std::string> names = GetAllDependencies(bundle_name, /*include_self=*/true);
  const auto count = static_cast<float>(std::max<size_t>(names.size(), 1));
  const auto all_loaded = std::make_shared<bool>(true);
  for (size_t i = 0; i < names.size(); ++i) {
    const auto finished_count = static_cast<float>(i);
    if (FindLoaded(names[i])) {
      progress((finished_count + 1) / count);
      continue;
    }
    co_await LoadBundleAsync(names[i], {this, [=](float fraction) { progress((finished_count + fraction) / count); }},
        {this, [all_loaded](Ref<Bundle> bundle) { *all_loaded &= bool(bundle); }});
  }
  progress(1);
  completion(*all_loaded);
}

void AssetBundleManagerCore::AddToLoadedAssetBundle(const std::string& bundle_name, Ref<Bundle> bundle) {
  if (!bundle) return;
  Ref<Bundle>& loaded = LoadedAssetBundles[bundle_name];
  if (loaded && loaded != bundle) loaded->Unload(Bundle::Assets::Keep);
  loaded = bundle;
}

void AssetBundleManagerCore::Unload(const std::string& bundle_name) {
  if (const Ref<Bundle> loaded = FindLoaded(bundle_name)) loaded->Unload(Bundle::Assets::Unload);
  LoadedAssetBundles.erase(bundle_name);
}

void AssetBundleManagerCore::Clear() {
  LoadedAssetBundles.clear();
  Bundle::UnloadAll();
  mAssetDatabase.Clear();
}

}  // namespace AssetBundles
