#pragma once
#include <unordered_map>

#include "engine/assets.h"
#include "engine/engine.h"

// Finds templates by short names such as "LobbyUI". The content defines the path of each name.
class PrefabConstData {
 public:
  static void SetData(std::string_view json);  // a JSON object of names and paths, which replaces the previous ones
  static const std::string& Find(const std::string& name);  // throws when the name is unknown, as GetPrefab does
  static engine::AssetRef GetPrefab(const std::string& name, engine::AssetKind kind = engine::AssetKind::Template);
  static bool IsExistPrefabInfo(const std::string& name) { return dic.contains(name); }
  static Ref<SceneObject> GetInstancePrefab(const std::string& name);  // empty when its path leads to no template
  static Ref<SceneObject> Make(const std::string& name, SceneObject& parent);  // empty when the name is unknown

 private:
  static inline std::unordered_map<std::string, std::string> dic;
};
