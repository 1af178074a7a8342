#pragma once
#include <unordered_map>

#include "engine/assets.h"
#include "engine/engine.h"

// Finds templates by their file names, such as "LobbyUI". A JSON file lists the paths for these names.
class PrefabConstData {
 public:
  // Replaces all names and paths. `json` is an object such as {"LobbyUI": "the template's path"}.
  static void SetData(std::string_view json);

  // Find, GetPrefab and GetInstancePrefab throw if the name is unknown.
  static const std::string& Find(const std::string& name);
  static engine::AssetRef GetPrefab(const std::string& name, engine::AssetKind kind = engine::AssetKind::Template);
  // Creates a new object from the template. Returns an empty reference if the path leads to no template.
  static Ref<SceneObject> GetInstancePrefab(const std::string& name);

  static bool IsExistPrefabInfo(const std::string& name) { return dic.contains(name); }
  // Creates a new object as a child of `parent`. Returns an empty reference if there is no such name or template.
  static Ref<SceneObject> Make(const std::string& name, SceneObject& parent);

 private:
  static inline std::unordered_map<std::string, std::string> dic;
};
