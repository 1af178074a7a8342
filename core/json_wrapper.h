#pragma once
#include "engine/device.h"
#include "engine/scene.h"

// Reads and writes JSON. FromJson throws if a member can't be read. But if engine::Device::development is true,
// FromJson only logs the error, and the member keeps its default value. So developers can run the game with faulty
// data.
class JsonWrapper {
 public:
  enum class Formatting { None, Indented };

  template <class T>
  static T FromJson(std::string_view value) {
    return engine::FromJson<T>(
        value, engine::Device::development ? engine::FaultyMembers::Logged : engine::FaultyMembers::Throws);
  }
  template <class T>
  static std::string ToJson(const T& value, Formatting formatting = Formatting::None) {
    return engine::ToJson(value, formatting == Formatting::Indented);
  }
};
