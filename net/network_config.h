#pragma once
#include "engine/engine.h"

// The game servers that a build knows.
struct ServerIPListData {
  struct Param {
    std::string prefix;  // its label for developers
    std::string IP;      // numeric, and ":port" unless that is 10000
    bool Live = false;
  };
  List<Param> param;

  // The host and the port of an address.
  static std::pair<std::string, int> Address(const std::string& ip);
  bool IsLiveServer(std::string_view ip) const;  // as the first entry with that address says
};

// What a deployment settles, in "ServiceConfig/network_config".
struct NetworkConfig {
  ServerIPListData ServerIPList;
  std::string DefaultServerIP = "127.0.0.1", DeveloperServerIP = DefaultServerIP;
  std::string LoginPassword;  // of every account that signs in by its id

  static NetworkConfig Load();
};
