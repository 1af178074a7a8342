#include "net/network_config.h"

#include <algorithm>

#include "engine/assets.h"

RECORD(ServerIPListData::Param, prefix, IP, Live)
RECORD(ServerIPListData, param)
RECORD(NetworkConfig, ServerIPList, DefaultServerIP, DeveloperServerIP, LoginPassword)

static constexpr const char* ConfigPath = "ServiceConfig/network_config";

std::pair<std::string, int> ServerIPListData::SplitAddress(const std::string& address) {
  constexpr int DefaultPort = 10000;
  const size_t colon = address.find(':');
  return {address.substr(0, colon), colon == address.npos ? DefaultPort : std::atoi(address.c_str() + colon + 1)};
}

bool ServerIPListData::IsLiveServer(std::string_view ip) const {
  const auto found = std::ranges::find(param, ip, &Param::IP);
  return found != param.end() && found->Live;
}

NetworkConfig NetworkConfig::Load() {
  if (const engine::AssetRef file = engine::Resources::Load(ConfigPath, engine::AssetKind::Text))
    return engine::FromJson<NetworkConfig>(file->bytes);
  engine::LogError(std::string(ConfigPath) + " is missing");
  return {};
}
