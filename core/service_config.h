#pragma once
#include "engine/assets.h"
#include "engine/scene.h"

// Reads settings of online services, such as addresses and keys, from a built-in file in the folder "ServiceConfig". If
// there is no such file, returns the defaults.
template <class Config>
Config ServiceConfig(const std::string& file_name) {
  const engine::AssetRef file = engine::Resources::Load("ServiceConfig/" + file_name, engine::AssetKind::Text);
  return file ? engine::FromJson<Config>(file->bytes) : Config();
}
