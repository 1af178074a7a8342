#pragma once
#include "engine/assets.h"
#include "engine/scene.h"

// Reads deployment settings from a file in the folder "ServiceConfig". Without the file, the record has its defaults.
template <class Config>
Config ServiceConfig(const std::string& name) {
  const engine::AssetRef file = engine::Resources::Load("ServiceConfig/" + name, engine::AssetKind::Text);
  return file ? engine::FromJson<Config>(file->bytes) : Config();
}
