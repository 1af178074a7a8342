#pragma once
#include "engine/assets.h"
#include "engine/scene.h"

// Reads deployment settings from a file in the folder "ServiceConfig". If there is no such file, the settings keep
// their defaults.
template <class Config>
Config ServiceConfig(const std::string& file_name) {
  const engine::AssetRef file = engine::Resources::Load("ServiceConfig/" + file_name, engine::AssetKind::Text);
  return file ? engine::FromJson<Config>(file->bytes) : Config();
}
