#include "net/session.h"

#include "engine/main_thread.h"
#include "protocol/login_generated.h"

namespace NetworkVeltrane {

using engine::SocketError, engine::SocketOption, engine::MainThread, engine::Format;

static constexpr double ConnectTimeout = 5;  // seconds

static constexpr int KeepAliveTime = 10'000, KeepAliveInterval = 1'000, AcknowledgeTimeout = 20'000;  // milliseconds

bool Session::DataVerifier::IsSame(const Packet& packet) const {
  return !data_.Body().empty() && data_.Id() == packet.Id() && std::ranges::equal(data_.Body(), packet.Body());
}

// The parts of a connection that the I/O thread uses. Each pending socket operation holds a shared pointer to them, so
// the I/O thread can still use them after the session has disconnected.
struct Session::Stream {
  Stream(Session& session, const std::string& ip, int port)
      : session(&session), queue(session.Received), socket(ip, port) {}

  // Calls `action` on the main thread if the session still uses this connection.
  static void PostToSession(const std::shared_ptr<Stream>& stream, std::function<void(Session&)> action) {
    MainThread::Post([stream, action = std::move(action)] {
      if (stream->session && stream->session->stream_ == stream) action(*stream->session);
    });
  }

  const Ref<Session> session;
  const std::shared_ptr<ReceiveQueue> queue;
  FrameReader reader;
  engine::TcpSocket socket;
};

Routine Session::Connect(int port, std::string ip, Action<> on_attempt_ended) {
  IsConnected = Connection::REQUEST;
  Port = port;
  ServerIP = ip;
  verifier_.TimerStart();

  Received = std::make_shared<ReceiveQueue>();  // a new queue, without packets of the previous connection
  stream_ = std::make_shared<Stream>(*this, ip, port);
  const std::shared_ptr<Stream> attempt = stream_;  // during the waits below, stream_ can be reset or replaced
  stream_->socket.Set(SocketOption::KeepAlive, 1);
  stream_->socket.Set(SocketOption::KeepAliveTime, KeepAliveTime);
  stream_->socket.Set(SocketOption::KeepAliveInterval, KeepAliveInterval);
  stream_->socket.Set(SocketOption::AcknowledgeTimeout, AcknowledgeTimeout);
  stream_->socket.Connect([stream = stream_](SocketError error) {
    Stream::PostToSession(stream, [error](Session& session) { session.ConnectCallback(error); });
  });
  const double deadline = engine::Clock::real + ConnectTimeout;
  while (stream_ == attempt && IsConnected == Connection::REQUEST) {
    if (engine::Clock::real >= deadline)
      Disconnect();
    else
      co_await NextFrame{};
  }
  const bool is_replaced = stream_ && stream_ != attempt;
  if (!is_replaced) on_attempt_ended();
}

void Session::ConnectCallback(SocketError error) {
  if (error != SocketError::Success) {
    ServerLog(false, Format("Connectcallback Func : {0}", error));
    Disconnect();
    return;
  }
  IsConnected = Connection::CONNECT;
  stream_->socket.Set(SocketOption::NoDelay, 1);
  Receive(stream_);
  ServerLog(false, Format("SESSION Connected - {0}:{1}", SessionTitle, ServerIP));
  OnConnectionChanged(ClientConnectionEvent::Connect);
}

void Session::Receive(const std::shared_ptr<Stream>& stream) {
  stream->socket.Receive(stream->reader.PrepareSpace(), [stream](SocketError error, size_t count) {
    const auto disconnect = [&](bool is_fault, std::string reason) {
      Stream::PostToSession(stream, [is_fault, line = "ReceiveCallback Func : " + reason](Session& session) {
        ServerLog(is_fault, line);
        session.Disconnect();
      });
    };
    if (error != SocketError::Success || count == 0) {
      disconnect(false, Format("SocketError:{0}, bytesRead:{1}", error, count));
      return;
    }
    try {
      stream->reader.Received(count);
      stream->queue->TakeFrom(stream->reader);
    } catch (const std::exception& fault) {
      disconnect(true, fault.what());
      return;
    }
    Receive(stream);
  });
}

bool Session::SendToServer(const Packet& packet) {
  if (!IsClientSocketConnected()) return false;
  std::vector<std::uint8_t> frame = Frame(packet);
  if (frame.empty()) {
    ServerLog(true, "too long to be sent: " + Describe(packet));
    return false;
  }
  stream_->socket.Send(std::move(frame), [stream = stream_](SocketError error) {
    if (error != SocketError::Success)
      Stream::PostToSession(stream, [error](Session&) { ServerLog(true, Format("Send Func : {0}", error)); });
  });
  return true;
}

bool Session::TimeSync(std::int64_t current_timestamp, int latency) {
  return SendToServer(Build<C2S_Time_Sync>(current_timestamp, latency));
}

void Session::Disconnect() {
  if (IsClientSocketConnected()) ServerLog(false, "Disconnect ~~~~~~~");
  DisconnectFromServer();
  ServerLog(false, Format("SESSION Disconnected - {0}:{1}", SessionTitle, ServerIP));
  OnConnectionChanged(ClientConnectionEvent::Disconnect);
}

void Session::DisconnectFromServer() {
  verifier_.TimerStop();
  verifier_.Reset();
  IsConnected = Connection::DISCONNECT;
  if (const auto stream = std::exchange(stream_, nullptr)) stream->socket.Close();
}

bool Session::IsClientSocketConnected() const { return stream_ && stream_->socket.last_operation_succeeded(); }
bool Session::IsSessionConnected() const {
  return IsConnected == Connection::CONNECT && IsClientSocketConnected() && stream_->socket.Established();
}

int Session::SendTimeout() const { return stream_ ? stream_->socket.Get(SocketOption::SendTimeout) : 0; }
int Session::ReceiveTimeout() const { return stream_ ? stream_->socket.Get(SocketOption::ReceiveTimeout) : 0; }
void Session::SendTimeout(int milliseconds) {
  if (stream_) stream_->socket.Set(SocketOption::SendTimeout, milliseconds);
}
void Session::ReceiveTimeout(int milliseconds) {
  if (stream_) stream_->socket.Set(SocketOption::ReceiveTimeout, milliseconds);
}

void Session::ServerLog(bool error, const std::string& line) {
  (error ? LastErrorForNetworking : LastLogForNetworking) = line;
  engine::Log(line, error ? engine::LogKind::Error : engine::LogKind::Info);
}

}  // namespace NetworkVeltrane
