#include "core/prefab_const_data.h"

#include "core/json_wrapper.h"
#include "core/resource_manager.h"

void PrefabConstData::SetData(std::string_view json) {
  dic.clear();
  if (json.empty()) return;
  const auto paths = JsonWrapper::FromJson<StringMap<std::string>>(json);
  dic = {paths.begin(), paths.end()};
}

const std::string& PrefabConstData::Find(const std::string& name) {
  const auto found = dic.find(name);
  if (found == dic.end()) throw std::out_of_range("no template is named " + name);
  return found->second;
}

engine::AssetRef PrefabConstData::GetPrefab(const std::string& name, engine::AssetKind kind) {
  return ResourceManager::Instance().LoadAsset(Find(name), kind);
}

Ref<SceneObject> PrefabConstData::GetInstancePrefab(const std::string& name) {
  return ResourceManager::Instance().InstantiatePrefab(Find(name), nullptr);
}

Ref<SceneObject> PrefabConstData::Make(const std::string& name, SceneObject& parent) {
  return IsExistPrefabInfo(name) ? ResourceManager::Instance().InstantiateAsChild(Find(name), parent) : nullptr;
}
