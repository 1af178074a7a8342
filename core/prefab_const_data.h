#pragma once
#include <unordered_map>

#include "engine/assets.h"
#include "engine/engine.h"

// Finds templates by short names such as "LobbyUI". A file of the content gives the path for each name.
class PrefabConstData {
 public:
  static void SetData(std::string_view json);  // `json` is an object of names and paths; replaces the previous one

  // These functions throw if the name is unknown.
  static const std::string& Find(const std::string& name);
  static engine::AssetRef GetPrefab(const std::string& name, engine::AssetKind kind = engine::AssetKind::Template);
  static Ref<SceneObject> GetInstancePrefab(const std::string& name);  // empty if the path leads to no template

  static bool IsExistPrefabInfo(const std::string& name) { return dic.contains(name); }
  // Creates the object below the parent. Returns an empty reference if there is no such name or template.
  static Ref<SceneObject> Make(const std::string& name, SceneObject& parent);

 private:
  static inline std::unordered_map<std::string, std::string> dic;
};
