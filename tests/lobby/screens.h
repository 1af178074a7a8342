#pragma once
#include "core/prefab_const_data.h"
#include "core/system_def.h"
#include "tests/lobby/lobby_fixture.h"

namespace tests {

// Single screens, without the lobby around them.
struct Screens : Lobby {
  void SetUp() override {
    Lobby::SetUp();
    SystemDef::monoCoroutineExcute = &UI();
  }

  template <class T>
  static T& Make(const std::string& name) {
    return *PrefabConstData::GetInstancePrefab(name)->GetInChildren<T>();
  }
  static void Run(float seconds) { Frames(static_cast<int>(std::lround(seconds / 0.05f)), 0.05f); }
  template <class Message, class... Fields>
  static void Receive(const Fields&... fields) {
    NetworkVeltrane::PacketHandler::Instance().DoAction(NetworkVeltrane::Build<Message>(fields...));
  }
};

}  // namespace tests
