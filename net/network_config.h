#pragma once
#include "engine/engine.h"

// The game servers that this client knows.
struct ServerIPListData {
  struct Param {
    std::string prefix;  // name that developers see
    std::string IP;      // numeric address, followed by ":port" unless the port is 10000
    bool Live = false;
  };
  List<Param> param;

  static std::pair<std::string, int> SplitAddress(const std::string& address);  // into host and port
  bool IsLiveServer(std::string_view ip) const;  // according to the first entry with this address
};

// Settings of a deployment, from "ServiceConfig/network_config".
struct NetworkConfig {
  ServerIPListData ServerIPList;
  std::string DefaultServerIP = "127.0.0.1", DeveloperServerIP = DefaultServerIP;
  std::string LoginPassword;  // sent with every sign-in by account id

  static NetworkConfig Load();
};
