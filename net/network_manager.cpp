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

// Handles packets in the order of their arrival until the time for this frame is used up. The next frame handles the
// remaining packets.
void NetworkManager::OnFrame() {
  using std::chrono::steady_clock;
  // With a simulated clock, as in tests, there is no limit, since the result must not depend on the machine's speed.
  const auto time_limit = engine::Clock::simulated ? steady_clock::duration::max() : std::chrono::milliseconds(8);
  const PacketHandler& handlers = PacketHandler::Instance();
  for (const auto begin = steady_clock::now(); steady_clock::now() - begin < time_limit;) {
    const auto packet = SessionManager::Instance().NextPacket();
    if (!packet) break;
    handlers.DoAction(*packet);
    if (handlers.IsRequiredPacket(packet->Id())) break;  // this packet must be the last one of its frame
  }
}

// ---- sending ----

bool NetworkManager::SendToServer(const Packet& packet) {
  const bool sent = SessionManager::Instance().Login.SendToServer(packet);
  if (!sent) std::erase_if(closed_gates_, [&](const Gate& gate) { return gate.request == packet.Id(); });
  return sent;
}

bool NetworkManager::IsEnableSendPacket(int byteMainCmd, int byteSubCmd) const {
  return IsGateOpen(MAKEWORD(byteMainCmd, byteSubCmd));
}

void NetworkManager::SetPacketResponseInfo(int byteMainCmd, int byteSubCmd, bool is_answered) {
  const std::uint16_t id = MAKEWORD(byteMainCmd, byteSubCmd);
  if (is_answered)
    OpenGate(id);
  else if (IsGateOpen(id))
    closed_gates_.push_back({id, 0});
}

void NetworkManager::ClearPacketResponseInfo() {
  closed_gates_.clear();
  AllGatesOpened();
}

bool NetworkManager::TryCloseGate(const Gate& gate) {
  if (std::ranges::count(closed_gates_, gate)) return false;
  closed_gates_.push_back(gate);
  SessionManager::Instance().BeginPlayerWait();
  return true;
}

void NetworkManager::OpenGate(std::uint16_t request) {
  const auto gate = std::ranges::find(closed_gates_, request, &Gate::request);
  if (gate != closed_gates_.end()) closed_gates_.erase(gate);
  SessionManager::Instance().ConfirmRequest(request);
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

void NetworkManager::UpdateNowServerTime(std::int64_t ServerTime) {
  lNowServerTime = ServerTime;
  dtNowServerTime = SystemDef::ConvertFromUnixTimestamp(ServerTime);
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
