#pragma once
#include "engine/assets.h"
#include "engine/scene.h"

// What a deployment settles, in a file of "ServiceConfig"; as the record is made when there is none.
template <class Config>
Config ServiceConfig(const std::string& name) {
  const engine::AssetRef file = engine::Resources::Load("ServiceConfig/" + name, engine::AssetKind::Text);
  return file ? engine::FromJson<Config>(file->bytes) : Config();
}
