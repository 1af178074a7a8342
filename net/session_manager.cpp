#include "net/session_manager.h"

#include <atomic>

#include "core/service_config.h"
#include "net/network_manager.h"
#include "net/packet_handler.h"
#include "tables/text_tables.h"

COMPONENT(NetworkVeltrane::SessionManager, Component) {}

struct PingConfig {
  std::string PingAddress;  // a host on the internet that always accepts connections
};
RECORD(PingConfig, PingAddress)

namespace NetworkVeltrane {

static constexpr float PingPongTimer = 3;  // seconds between checks, which also send the time requests
static constexpr int MostUnanswered = 5;   // checks without an answer until the connection counts as lost
static constexpr double PingTimeout = 10;  // seconds

static TimeSpan Span(std::int64_t milliseconds) { return {milliseconds * (TimeSpan::PerSecond / 1000)}; }

SessionManager::SessionManager() {
  for (Session* session : All())
    session->OnConnectionChanged = {this, [this](ClientConnectionEvent event) {
      if (event == ClientConnectionEvent::Connect) {
        OnConnected();
      } else {
        OnDisconnected();
      }
    }};
}

void SessionManager::Init() {
  engine::Log("SessionManager Init");
  PacketHandler::Instance().InitHandler();
  _popupBox.clear();
  InitializeComplete = true;
}

std::optional<Packet> SessionManager::NextPacket() {
  for (Session* session : All())
    if (auto packet = session->Received->Next()) return packet;
  return {};
}

void SessionManager::OnDestroyed() {
  for (Session* session : All()) session->DisconnectFromServer();
  PacketHandler::Reset();
}

// ---- connections come and go ----

// The server expects a time request before anything else. Kept requests matter only after a move: any other sign-in
// loads the account again.
void SessionManager::OnConnected() {
  if (Network().ReLoginState != NetworkManager::eReLoginState::KeyLogin) kept_.clear();
  for (KeptRequest& request : kept_) request.sent = std::numeric_limits<double>::infinity();
  ExecuteTimeSync(KindofSession::Login);
  OnSessionConnected();
}

void SessionManager::OnDisconnected() {
  OnSessionDisconnected();
  if (Network().ReLoginState == NetworkManager::eReLoginState::None)
    PushPopup(TBL::Text("Warning_Connection_Lost", "서버와 연결이 끊어졌습니다."), ClientConnectionEvent::Disconnect);
}

void SessionManager::PushPopup(const std::string& context, ClientConnectionEvent inevent) {
  _popupBox.push_back({context, inevent});
}

void SessionManager::OnFrame() {
  if (!InitializeComplete || _popupBox.empty()) return;
  const ClientPopupEventArgs popup = std::move(_popupBox.front());
  _popupBox.pop_front();
  if (!popup.EventContext.empty()) Show(popup);
}

Session* SessionManager::GetSession(KindofSession session_type) {
  switch (session_type) {
    case KindofSession::Login: return &Login;
    case KindofSession::OutGame: return &Lobby;
    case KindofSession::InGame: return &Battle;
  }
  return nullptr;
}

bool SessionManager::IsConnect() {
  return std::ranges::any_of(
      All(), [](const Session* session) { return session->IsConnected != Connection::DISCONNECT; });
}

void SessionManager::TestConnection() { StartRoutine(Ping()); }

// Opens a TCP connection, since an ICMP echo needs special rights on the device.
Routine SessionManager::Ping() {
  const auto [host, port] = ServerIPListData::Address(ServiceConfig<PingConfig>("network_config").PingAddress);
  const auto answered = std::make_shared<std::atomic<bool>>(false);
  engine::TcpSocket probe(host, port);
  const double asked = engine::Clock::real;
  probe.Connect([answered](engine::SocketError error) { *answered = error == engine::SocketError::Success; });
  while (!*answered) {
    if (engine::Clock::real - asked > PingTimeout) {
      PushPopup(
          TBL::Text("Warning_Connection_Unstable", "인터넷 상태가 불안정 합니다."), ClientConnectionEvent::Disconnect);
      co_return;
    }
    co_await engine::EndOfFrame{};
  }
  Latency = static_cast<int>((engine::Clock::real - asked) * 1000);
}

// ---- requests that must not get lost ----

void SessionManager::SendReliably(const Packet& packet) {
  kept_.push_back({packet, engine::Clock::real});
  Network().SendToServer(packet);
}

void SessionManager::SendAgain() {
  for (KeptRequest& request : kept_) {
    request.sent = engine::Clock::real;
    Network().SendToServer(request.packet);
  }
}

void SessionManager::Answered(std::uint16_t request) {
  const auto first = std::ranges::find(kept_, request, [](const KeptRequest& one) { return one.packet.Id(); });
  if (first != kept_.end()) kept_.erase(first);
}

// ---- the clock ----

void SessionManager::ExecuteTimeSync(KindofSession session_type) {
  Connected = GetSession(session_type);
  if (!Connected) return;
  _justOnceFlag = false;
  unanswered_ = awaited_ = 0;
  waits_since_ = 0;
  if (keeping_) keeping_->Stop();
  keeping_ = StartRoutine(KeepInTime());
}

void SessionManager::Ask() {
  _justOnceFlag = true;
  asked_ = engine::Clock::real;
  Connected->TimeSync(_timer.Milliseconds(), Latency);
}

void SessionManager::PlayerWaits() {
  if (!Connected) return;
  if (waits_since_ == 0) waits_since_ = engine::Clock::real;
  if (!_justOnceFlag) Ask();
}

// Only answers to time requests count. While the player waits, one is overdue after a second. Otherwise a check must
// have missed it as well, since a slow answer alone disturbs nobody.
bool SessionManager::IsSilent() const {
  constexpr double LongestPause = 1;  // seconds
  if (!Connected || !Connected->IsSessionConnected()) return false;
  const auto is_long = [](double since) { return engine::Clock::real - since > LongestPause; };
  return (unanswered_ > 0 && is_long(asked_)) || (waits_since_ > 0 && is_long(waits_since_));
}

void SessionManager::AwaitAnswer(float seconds) { awaited_ = static_cast<int>(seconds / PingPongTimer) + 1; }

Routine SessionManager::KeepInTime() {
  for (_timer.Start(); Connected->IsClientSocketConnected();) {
    if (awaited_ > 0 && --awaited_ == 0)  // overdue, even if time requests are answered
      Connected->Disconnect();
    else if (!_justOnceFlag)
      Ask();
    else if (++unanswered_ == MostUnanswered)
      Connected->Disconnect();
    co_await engine::RealSeconds{PingPongTimer};
  }
  _timer.Stop();
  Connected = nullptr;
}

void SessionManager::TimeSync(std::int64_t oldTimeStamp, std::int64_t serverTimeStamp) {
  TimeInConnected = _timer.Milliseconds();
  Latency = static_cast<int>((TimeInConnected - std::max<std::int64_t>(oldTimeStamp, 0)) / 2);
  AccessedTime = DateTime(1970, 1, 1) + TimeSpan{serverTimeStamp * TimeSpan::PerSecond} + Span(Latency);
  _justOnceFlag = false;
  unanswered_ = 0;
  // The server handles requests in order, so it has handled all that were sent before this time request.
  std::erase_if(kept_, [this](const KeptRequest& request) { return request.sent < asked_; });
  if (waits_since_ > asked_) return Ask();  // this time request was sent before the player's request
  waits_since_ = 0;
}

DateTime SessionManager::TimeInSession() const {
  if (!Connected || !Connected->IsSessionConnected()) return DateTime::UtcNow();
  return AccessedTime + Span(_timer.Milliseconds() - TimeInConnected);
}

}  // namespace NetworkVeltrane
