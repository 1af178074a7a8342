#pragma once
#include "core/prefab_const_data.h"
#include "tests/lobby/lobby_fixture.h"

namespace tests {

// The fixture of tests for single screens. SetUp does not open the lobby. Tests that need the lobby call Lobby::Open.
struct Screens : Lobby {
  // Creates a screen from the template of this name.
  template <class T>
  static T& Make(const std::string& name) {
    return *PrefabConstData::GetInstancePrefab(name)->GetInChildren<T>();
  }
  static void Run(float seconds) { RunFrames(static_cast<int>(std::lround(seconds / 0.05f)), 0.05f); }
  // Lets the client handle a message as if the server had sent it.
  template <class Message, class First = typename Message::Fields, class... Rest>
  static void Receive(const First& first = {}, const Rest&... rest) {
    NetworkVeltrane::PacketHandler::Instance().DoAction(NetworkVeltrane::Build<Message>(first, rest...));
  }
};

}  // namespace tests
