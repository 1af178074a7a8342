#pragma once
#include "engine/engine.h"

// The game servers that this client knows.
struct ServerIPListData {
  struct Param {
    // The server's label in the list from which developers choose a server. If server B has the same label as server A,
    // the `prefix` of B is the IP of A.
    std::string prefix;
    std::string IP;     // numeric address, followed by ":port" unless the port is 10000
    bool Live = false;  // whether the server is for players, not for tests
  };
  List<Param> param;  // the servers

  static std::pair<std::string, int> SplitAddress(const std::string& address);  // returns host and port
  bool IsLiveServer(std::string_view ip) const;  // `Live` of the first entry with this IP; false if there is none
};

// Settings for the connection to the game servers, from the file "ServiceConfig/network_config".
struct NetworkConfig {
  ServerIPListData ServerIPList;
  std::string DefaultServerIP = "127.0.0.1", DeveloperServerIP = DefaultServerIP;
  // Developers can sign in with an account id and this password (C2S_Login). The password is the same for all accounts.
  std::string LoginPassword;

  static NetworkConfig Load();
};
