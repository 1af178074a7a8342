#pragma once
#include "engine/device.h"
#include "engine/scene.h"

// JSON of the game's own files. A development build logs a faulty member and reads on; others stop at the first one.
class JsonWrapper {
 public:
  enum class Formatting { None, Indented };

  template <class T>
  static T FromJson(std::string_view value) {
    return engine::FromJson<T>(value, engine::Device::development ? engine::Faulty::Logged : engine::Faulty::Throws);
  }
  template <class T>
  static std::string ToJson(const T& value, Formatting formatting = Formatting::None) {
    return engine::ToJson(value, formatting == Formatting::Indented);
  }
};
