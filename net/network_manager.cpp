#include "net/network_manager.h"

#include <chrono>

#include "core/system_def.h"
#include "engine/device.h"
#include "net/net_utils.h"
#include "net/packet_handler.h"
#include "net/request.h"
#include "net/session_manager.h"
#include "protocol/login_generated.h"

COMPONENT(NetworkVeltrane::NetworkManager, Component) {}

namespace NetworkVeltrane {

using engine::Clock;

void NetworkManager::InitOnce() {
  if (std::exchange(IsInit, true)) return;
  engine::Scenes::Keep(object());
  Config = NetworkConfig::Load();
}

void NetworkManager::OnStart() {
  TimeCounter = &object().Add<SessionCounter>();
  Validator = &object().Add<NetworkValidator>();
}

bool NetworkManager::HandlePackets() {
  using std::chrono::steady_clock;
  // With a simulated clock, as in tests, there is no limit, since the result must not depend on the machine's speed.
  const auto time_limit = engine::Clock::simulated ? steady_clock::duration::max() : std::chrono::milliseconds(8);
  const PacketHandler& handlers = PacketHandler::Instance();
  for (const auto begin = steady_clock::now(); steady_clock::now() - begin < time_limit;) {
    const auto packet = SessionManager::Instance().NextPacket();
    if (!packet) return false;
    handlers.DoAction(*packet);
    if (handlers.IsRequiredPacket(packet->Id())) return true;
  }
  return false;
}

// ---- sending ----

// All packets go through the session Login, even in battles.
bool NetworkManager::SendToServer(const Packet& packet) {
  const bool sent = SessionManager::Instance().Login.SendToServer(packet);
  if (!sent) std::erase_if(pending_requests_, [&](const auto& request) { return request.packet_id == packet.Id(); });
  return sent;
}

bool NetworkManager::IsEnableSendPacket(int main_command, int sub_command) const {
  return CanBeginRequest(MAKEWORD(main_command, sub_command));
}

void NetworkManager::SetPacketResponseInfo(int main_command, int sub_command, bool is_answered) {
  const std::uint16_t id = MAKEWORD(main_command, sub_command);
  if (is_answered)
    EndRequest(id);
  else if (CanBeginRequest(id))
    pending_requests_.push_back({.packet_id = id, .key = 0});
}

void NetworkManager::ClearPacketResponseInfo() {
  pending_requests_.clear();
  AllRequestsEnded();
}

bool NetworkManager::TryBeginRequest(const PendingRequest& request) {
  if (std::ranges::count(pending_requests_, request)) return false;
  pending_requests_.push_back(request);
  SessionManager::Instance().BeginPlayerWait();
  return true;
}

void NetworkManager::EndRequest(std::uint16_t packet_id) {
  const auto oldest = std::ranges::find(pending_requests_, packet_id, &PendingRequest::packet_id);
  if (oldest != pending_requests_.end()) pending_requests_.erase(oldest);
  SessionManager::Instance().ConfirmRequest(packet_id);
}

// ---- connecting ----

void NetworkManager::Connect(Session& session, const std::string& ip, int port, Action<> callback) {
  if (session.IsConnected == Connection::DISCONNECT) StartRoutine(session.Connect(port, ip, std::move(callback)));
}

void NetworkManager::ReqConnect_ToLoginServer(const std::string& ip, int port, Action<> callback) {
  Connect(SessionManager::Instance().Login, ip, port, std::move(callback));
}
void NetworkManager::ReqConnect_ToGameServer(const std::string& ip, int port, Action<> callback) {
  Connect(SessionManager::Instance().Lobby, ip, port, std::move(callback));
}
void NetworkManager::ReqConnect_ToBattleServer(const std::string& ip, int port, Action<> callback) {
  Connect(SessionManager::Instance().Battle, ip, port, std::move(callback));
}

void NetworkManager::DisconnectLoginServer() {
  engine::Log("DisconnectLoginServer Func : Disconnect!");
  SessionManager::Instance().Login.Disconnect();
}
void NetworkManager::DisconnectGameServer() { SessionManager::Instance().Lobby.Disconnect(); }
void NetworkManager::DisconnectBattleServer() { SessionManager::Instance().Battle.Disconnect(); }

void NetworkManager::TestLogin() {
  const auto [host, port] = ServerIPListData::SplitAddress(Config.DeveloperServerIP);
  ReqConnect_ToLoginServer(host, port, nullptr);
}

// ---- the server's time ----

void NetworkManager::UpdateNowServerTime(std::int64_t server_time) {
  lNowServerTime = server_time;
  dtNowServerTime = SystemDef::ConvertFromUnixTimestamp(server_time);
  UpdateServerTime = Clock::real;
  AppStartDateTime = dtNowServerTime.AddSeconds(-UpdateServerTime);
}

std::int64_t NetworkManager::NowServerTime() const {
  return lNowServerTime == 0 ? 0 : lNowServerTime + static_cast<std::int64_t>(Clock::real - UpdateServerTime);
}

DateTime NetworkManager::ServerClock() const {
  const bool has_server_time = lNowServerTime != 0;
  if (!has_server_time) return SystemDef::ConvertFromUnixTimestamp(engine::Device::UnixTime());
  return AppStartDateTime.AddSeconds(Clock::real);
}

void NetworkManager::SendRequestNowServerTime() { Send<C2S_User_Now>(0); }

}  // namespace NetworkVeltrane
