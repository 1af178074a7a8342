#pragma once
#include <unordered_map>

#include "engine/assets.h"
#include "engine/engine.h"

// Templates by short names such as "LobbyUI"; the content decides where each lies.
class PrefabConstData {
 public:
  static void SetData(std::string_view json);               // an object of names and paths, in place of what was there
  static const std::string& Find(const std::string& name);  // throws when the name is unknown, as GetPrefab does
  static engine::AssetRef GetPrefab(const std::string& name, engine::AssetKind kind = engine::AssetKind::Template);
  static bool IsExistPrefabInfo(const std::string& name) { return dic.contains(name); }
  static Ref<SceneObject> GetInstancePrefab(const std::string& name);  // empty when its path leads to no template
  static Ref<SceneObject> Make(const std::string& name, SceneObject& parent);  // empty when there is none of that name

 private:
  static inline std::unordered_map<std::string, std::string> dic;
};
