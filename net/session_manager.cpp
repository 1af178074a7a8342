#include "net/session_manager.h"

#include <atomic>

#include "core/service_config.h"
#include "net/network_manager.h"
#include "net/packet_handler.h"
#include "tables/text_tables.h"

COMPONENT(NetworkVeltrane::SessionManager, Component) {}

struct PingConfig {
  std::string PingAddress;  // Ping connects to this server to find out whether the device is online
};
RECORD(PingConfig, PingAddress)

namespace NetworkVeltrane {

static constexpr float CheckInterval = 3;         // seconds between the calls of CheckConnection
static constexpr int MaxChecksWithoutAnswer = 5;  // the client disconnects after this number of unanswered checks
static constexpr double PingTimeout = 10;         // seconds

// The value of UnconfirmedRequest::sent for a request that was not sent on the current connection yet. It is later than
// any time, so that TimeSync doesn't treat the request as confirmed.
static constexpr double NotSentYet = std::numeric_limits<double>::infinity();

static TimeSpan FromMilliseconds(std::int64_t milliseconds) { return {milliseconds * (TimeSpan::PerSecond / 1000)}; }

SessionManager::SessionManager() {
  for (Session* session : AllSessions())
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
  for (Session* session : AllSessions())
    if (auto packet = session->Received->Next()) return packet;
  return {};
}

void SessionManager::OnDestroyed() {
  for (Session* session : AllSessions()) session->DisconnectFromServer();
  PacketHandler::Reset();
}

// ---- connecting and disconnecting ----

void SessionManager::OnConnected() {
  // In the state KeyLogin, the client has moved here from another server. When this server has accepted the player,
  // ResendUnconfirmed sends the unconfirmed requests again. In all other states, the client loads the account again, so
  // these requests are obsolete.
  awaits_key_login_ = Network().ReLoginState == NetworkManager::eReLoginState::KeyLogin;
  if (!awaits_key_login_) unconfirmed_.clear();
  for (UnconfirmedRequest& request : unconfirmed_) request.sent = NotSentYet;
  ExecuteTimeSync(KindofSession::Login);  // sends a time request, which must be the first packet to the server
  OnSessionConnected();
}

void SessionManager::OnDisconnected() {
  OnSessionDisconnected();
  if (Network().ReLoginState == NetworkManager::eReLoginState::None)
    PushPopup(TBL::Text("Warning_Connection_Lost"), ClientConnectionEvent::Disconnect);
}

void SessionManager::PushPopup(const std::string& text, ClientConnectionEvent event) {
  _popupBox.push_back({text, event});
}

void SessionManager::OnFrame() {
  if (!InitializeComplete || _popupBox.empty()) return;
  const ClientPopupEventArgs popup = std::move(_popupBox.front());
  _popupBox.pop_front();
  if (!popup.EventContext.empty()) ShowPopup(popup);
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
      AllSessions(), [](const Session* session) { return session->IsConnected != Connection::DISCONNECT; });
}

void SessionManager::TestConnection() { StartRoutine(Ping()); }

// Measures how long it takes to open a TCP connection, or shows a notice if there is no internet connection. A real
// ping (an ICMP echo) would need special rights on the device.
Routine SessionManager::Ping() {
  const auto [host, port] = ServerIPListData::SplitAddress(ServiceConfig<PingConfig>("network_config").PingAddress);
  const auto answered = std::make_shared<std::atomic<bool>>(false);
  engine::TcpSocket probe(host, port);
  const double start = engine::Clock::real;
  probe.Connect([answered](engine::SocketError error) { *answered = error == engine::SocketError::Success; });
  while (!*answered) {
    if (engine::Clock::real - start > PingTimeout) {
      PushPopup(TBL::Text("Warning_Connection_Unstable"), ClientConnectionEvent::Disconnect);
      co_return;
    }
    co_await engine::EndOfFrame{};
  }
  // This is the time to the server and back. The next call of TimeSync replaces it with the time for one way.
  Latency = static_cast<int>((engine::Clock::real - start) * 1000);
}

// ---- requests that must not get lost ----

void SessionManager::SendReliably(const Packet& packet) {
  if (awaits_key_login_) {
    // The new server has not accepted the player yet. When it has, ResendUnconfirmed sends this packet.
    unconfirmed_.push_back({packet, NotSentYet});
    return;
  }
  unconfirmed_.push_back({packet, engine::Clock::real});
  Network().SendToServer(packet);
}

void SessionManager::ResendUnconfirmed() {
  awaits_key_login_ = false;
  for (UnconfirmedRequest& request : unconfirmed_) {
    request.sent = engine::Clock::real;
    Network().SendToServer(request.packet);
  }
}

void SessionManager::ConfirmRequest(std::uint16_t packet_id) {
  const auto oldest =
      std::ranges::find(unconfirmed_, packet_id, [](const UnconfirmedRequest& request) { return request.packet.Id(); });
  if (oldest != unconfirmed_.end()) unconfirmed_.erase(oldest);
}

Routine SessionManager::WaitUntilConfirmed() {
  while (!unconfirmed_.empty()) co_await NextFrame{};
}

// ---- the clock ----

void SessionManager::ExecuteTimeSync(KindofSession session_type) {
  Connected = GetSession(session_type);
  if (!Connected) return;
  _justOnceFlag = false;
  checks_without_answer_ = checks_until_timeout_ = 0;
  waiting_since_ = 0;
  if (sync_routine_) sync_routine_->Stop();
  sync_routine_ = StartRoutine(KeepClockInSync());
}

void SessionManager::SendTimeRequest() {
  _justOnceFlag = true;
  time_request_sent_ = engine::Clock::real;
  Connected->TimeSync(_timer.Milliseconds(), Latency);
}

void SessionManager::BeginPlayerWait() {
  if (!Connected) return;
  if (waiting_since_ == 0) waiting_since_ = engine::Clock::real;
  if (!_justOnceFlag) SendTimeRequest();
}

bool SessionManager::IsAnswerOverdue() const {
  constexpr double MaxResponseTime = 1;  // seconds
  if (!Connected || !Connected->IsSessionConnected()) return false;
  const auto is_too_long = [](double since) { return engine::Clock::real - since > MaxResponseTime; };
  const bool has_waited_too_long = waiting_since_ > 0 && is_too_long(waiting_since_);
  // If checks_without_answer_ is greater than 0, the latest time request is still unanswered.
  return has_waited_too_long || (checks_without_answer_ > 0 && is_too_long(time_request_sent_));
}

void SessionManager::StartAnswerTimeout(float seconds) {
  checks_until_timeout_ = static_cast<int>(seconds / CheckInterval) + 1;
}

Routine SessionManager::KeepClockInSync() {
  _timer.Start();
  while (Connected->IsClientSocketConnected()) {
    CheckConnection();
    co_await engine::RealSeconds{CheckInterval};
  }
  _timer.Stop();
  Connected = nullptr;
}

// Sends a time request if the last one was answered. Disconnects if a time request stays unanswered for too long, or if
// the time limit of StartAnswerTimeout is over.
void SessionManager::CheckConnection() {
  // The time limit of StartAnswerTimeout, counted in calls of this function.
  if (checks_until_timeout_ > 0) {
    --checks_until_timeout_;
    if (checks_until_timeout_ == 0) {
      Connected->Disconnect();
      return;
    }
  }
  if (!_justOnceFlag) {
    SendTimeRequest();
    return;
  }
  ++checks_without_answer_;
  if (checks_without_answer_ == MaxChecksWithoutAnswer) Connected->Disconnect();
}

void SessionManager::TimeSync(std::int64_t old_timestamp, std::int64_t server_timestamp) {
  TimeInConnected = _timer.Milliseconds();
  Latency = static_cast<int>((TimeInConnected - std::max<std::int64_t>(old_timestamp, 0)) / 2);
  AccessedTime = DateTime(1970, 1, 1) + TimeSpan{server_timestamp * TimeSpan::PerSecond} + FromMilliseconds(Latency);
  _justOnceFlag = false;
  checks_without_answer_ = 0;
  // The server handles requests in order. It has now answered a time request, so it has also handled all requests that
  // were sent before that one.
  std::erase_if(unconfirmed_, [this](const UnconfirmedRequest& request) { return request.sent < time_request_sent_; });
  // If the player began to wait after this time request was sent, the server may have stopped responding since then. A
  // new time request tests this.
  if (waiting_since_ > time_request_sent_) {
    SendTimeRequest();
    return;
  }
  waiting_since_ = 0;
}

DateTime SessionManager::TimeInSession() const {
  if (!Connected || !Connected->IsSessionConnected()) return DateTime::UtcNow();
  return AccessedTime + FromMilliseconds(_timer.Milliseconds() - TimeInConnected);
}

}  // namespace NetworkVeltrane
