#include "engine/socket.h"

#include <netinet/tcp.h>

#include <atomic>
#include <deque>
#include <mutex>
#include <optional>
#include <thread>

#define ASIO_STANDALONE
#include <asio.hpp>

#include "engine/phases.h"
#include "engine/routine.h"

namespace engine {
namespace {

std::atomic<int> open_sockets = 0;

// Runs the operations of all sockets, and their callbacks, on the I/O thread. In tests and headless runs
// (Clock::simulated), they run on the main thread.
class Io {
 public:
  static asio::io_context& Context() {
    // Never freed, since static variables of other files may still hold sockets while the program ends.
    static auto& context = *new asio::io_context;
    return context;
  }
  template <class F>
  static void Run(F operation) {
    if (threaded)
      asio::dispatch(Context(), std::move(operation));
    else
      operation();
  }
  static void StartOrStopThread() {
    const bool needs_thread = !Clock::simulated;
    if (threaded == needs_thread) return;
    static Thread thread;
    if (needs_thread)
      thread.Start();
    else
      thread.Stop();
  }
  // Runs the callbacks that are due. If there are none but a socket is open, waits up to `wait` milliseconds for the
  // next one. Returns whether any callback ran. Does nothing if there is an I/O thread, which then
  // runs all callbacks.
  static bool Poll(int wait) {
    if (threaded) return false;
    Context().restart();
    if (Context().poll() > 0) return true;
    if (open_sockets == 0 || wait == 0) return false;
    if (Context().run_one_for(std::chrono::milliseconds(wait)) == 0) return false;
    Context().poll();
    return true;
  }

 private:
  struct Thread {
    // Keeps the thread running while there is no operation.
    std::optional<asio::executor_work_guard<asio::io_context::executor_type>> work;
    std::thread thread;

    ~Thread() { Stop(); }
    void Start() {
      Context().restart();
      work.emplace(Context().get_executor());
      threaded = true;
      thread = std::thread([] { Context().run(); });
    }
    void Stop() {
      if (!threaded) return;
      Context().stop();
      thread.join();
      work.reset();
      threaded = false;
    }
  };
  static inline std::atomic<bool> threaded = false;  // whether the I/O thread runs
};

// The end of the connection is no error: Receive reports it as 0 bytes.
bool Succeeded(const asio::error_code& error) { return !error || error == asio::error::eof; }

SocketError ToSocketError(const asio::error_code& error) {
  const std::pair<asio::error::basic_errors, SocketError> known_errors[] = {
      {asio::error::address_family_not_supported, SocketError::AddressFamilyNotSupported},
      {asio::error::connection_refused, SocketError::ConnectionRefused},
      {asio::error::connection_reset, SocketError::ConnectionReset},
      {asio::error::connection_aborted, SocketError::ConnectionAborted},
      {asio::error::timed_out, SocketError::TimedOut},
      {asio::error::network_unreachable, SocketError::NetworkUnreachable},
      {asio::error::host_unreachable, SocketError::HostUnreachable},
      {asio::error::not_connected, SocketError::NotConnected}, {asio::error::broken_pipe, SocketError::Shutdown},
      {asio::error::operation_aborted, SocketError::OperationAborted},
      {asio::error::invalid_argument, SocketError::InvalidArgument}};
  if (Succeeded(error)) return SocketError::Success;
  for (const auto& [code, socket_error] : known_errors)
    if (error == code) return socket_error;
  return SocketError::SocketError;
}

struct SystemOption {
  int level, name;
  enum { Number, Seconds, Timeval } type;  // how setsockopt takes the value: unchanged, in seconds or as a timeval
};
SystemOption ToSystemOption(SocketOption option) {
  switch (option) {
    case SocketOption::NoDelay: return {IPPROTO_TCP, TCP_NODELAY, SystemOption::Number};
    case SocketOption::KeepAlive: return {SOL_SOCKET, SO_KEEPALIVE, SystemOption::Number};
    case SocketOption::KeepAliveTime: return {IPPROTO_TCP, TCP_KEEPIDLE, SystemOption::Seconds};
    case SocketOption::KeepAliveInterval: return {IPPROTO_TCP, TCP_KEEPINTVL, SystemOption::Seconds};
    case SocketOption::AcknowledgeTimeout: return {IPPROTO_TCP, TCP_USER_TIMEOUT, SystemOption::Number};
    case SocketOption::SendTimeout: return {SOL_SOCKET, SO_SNDTIMEO, SystemOption::Timeval};
    case SocketOption::ReceiveTimeout: return {SOL_SOCKET, SO_RCVTIMEO, SystemOption::Timeval};
  }
  return {};
}

}  // namespace

struct TcpSocket::Connection : std::enable_shared_from_this<Connection> {
  struct Message {
    std::vector<std::uint8_t> bytes;
    Done callback;
  };

  asio::ip::tcp::socket socket{Io::Context()};
  asio::ip::tcp::endpoint peer;
  asio::error_code open_error;  // an error that occurred in TcpSocket's constructor; Connect reports it
  std::atomic<bool> last_operation_succeeded = false, close_requested = false;
  std::deque<Message> to_send;  // the first message is being sent
  enum class AfterSending { Continue, Shutdown, Close } after_sending{};
  asio::steady_timer close_timer{Io::Context()};
  // Keeps Close from closing the socket's file descriptor while Established, Set or Get uses it on another thread.
  std::mutex descriptor_mutex;

  // Io runs the following functions one at a time, so `to_send` needs no lock.
  template <class... Args>
  void Complete(
      const asio::error_code& error, const std::function<void(SocketError, Args...)>& callback, Args... args) {
    if (close_requested) return;
    last_operation_succeeded = Succeeded(error);
    if (callback) Guarded([&] { callback(ToSocketError(error), args...); });
  }
  void SendNext() {
    asio::async_write(socket, asio::buffer(to_send.front().bytes),
        [self = shared_from_this()](const asio::error_code& error, size_t) {
      const Message sent = std::move(self->to_send.front());
      self->to_send.pop_front();
      if (!self->to_send.empty()) self->SendNext();
      if (self->after_sending != AfterSending::Continue) self->EndAfterSending(self->after_sending);
      self->Complete(error, sent.callback);
    });
  }
  // Ends the connection if all messages are sent. Otherwise, SendNext calls this function again after each message.
  void EndAfterSending(AfterSending action) {
    after_sending = std::max(after_sending, action);  // a Shutdown that follows a Close has no effect
    if (to_send.empty()) {
      asio::error_code ignored;
      if (action == AfterSending::Shutdown) socket.shutdown(asio::socket_base::shutdown_both, ignored);
      if (action == AfterSending::Close) {
        close_timer.cancel();
        Close();
      }
    } else if (action == AfterSending::Close) {
      // Closes the connection if sending the current message takes longer than close_timeout. This code runs again
      // after each message, so the next message gets the full time.
      close_timer.expires_after(close_timeout.load());  // this restarts the timer if it is running
      close_timer.async_wait([self = shared_from_this()](const asio::error_code& error) {
        if (!error) self->Close();
      });
    }
  }
  void Close() {
    const std::lock_guard lock(descriptor_mutex);
    if (!socket.is_open()) return;
    asio::error_code ignored;
    socket.close(ignored);
    --open_sockets;
  }
};

TcpSocket::TcpSocket(const std::string& address, int port) : connection_(std::make_shared<Connection>()) {
  Io::StartOrStopThread();
  Connection& connection = *connection_;
  const auto ip_address = asio::ip::make_address(address, connection.open_error);
  if (!connection.open_error && (port <= 0 || port > 65535)) connection.open_error = asio::error::invalid_argument;
  if (connection.open_error) return;
  connection.peer = {ip_address, static_cast<std::uint16_t>(port)};
  connection.socket.open(connection.peer.protocol(), connection.open_error);
  if (!connection.open_error) ++open_sockets;
}

TcpSocket::~TcpSocket() { Close(); }

void TcpSocket::Connect(Done callback) {
  Io::Run([connection = connection_, callback = std::move(callback)] {
    if (connection->open_error) {
      asio::post(Io::Context(), [connection, callback] { connection->Complete(connection->open_error, callback); });
      return;
    }
    connection->socket.async_connect(connection->peer,
        [connection, callback](const asio::error_code& error) { connection->Complete(error, callback); });
  });
}

void TcpSocket::Receive(std::span<std::uint8_t> buffer, Received callback) {
  Io::Run([connection = connection_, buffer, callback = std::move(callback)] {
    connection->socket.async_receive(asio::buffer(buffer.data(), buffer.size()),
        [connection, callback](
            const asio::error_code& error, size_t count) { connection->Complete(error, callback, count); });
  });
}

void TcpSocket::Send(std::vector<std::uint8_t> data, Done callback) {
  Io::Run([connection = connection_, data = std::move(data), callback = std::move(callback)]() mutable {
    connection->to_send.push_back({std::move(data), std::move(callback)});
    if (connection->to_send.size() == 1) connection->SendNext();
  });
}

void TcpSocket::Shutdown() {
  Io::Run([connection = connection_] { connection->EndAfterSending(Connection::AfterSending::Shutdown); });
}

void TcpSocket::Close() {
  connection_->close_requested = true;
  connection_->last_operation_succeeded = false;
  Io::Run([connection = connection_] { connection->EndAfterSending(Connection::AfterSending::Close); });
}

bool TcpSocket::last_operation_succeeded() const { return connection_->last_operation_succeeded; }

bool TcpSocket::Established() const {
  const std::lock_guard lock(connection_->descriptor_mutex);
  tcp_info info{};
  socklen_t size = sizeof info;
  return connection_->socket.is_open() &&
         getsockopt(connection_->socket.native_handle(), IPPROTO_TCP, TCP_INFO, &info, &size) == 0 &&
         info.tcpi_state == TCP_ESTABLISHED;
}

void TcpSocket::Set(SocketOption option, int value) {
  const std::lock_guard lock(connection_->descriptor_mutex);
  const auto [level, name, type] = ToSystemOption(option);
  const int number = type == SystemOption::Seconds ? std::max(value / 1000, 1) : value;
  const timeval time{value / 1000, value % 1000 * 1000};
  if (connection_->socket.is_open())
    setsockopt(connection_->socket.native_handle(), level, name,
        type == SystemOption::Timeval ? static_cast<const void*>(&time) : &number,
        type == SystemOption::Timeval ? sizeof time : sizeof number);
}

int TcpSocket::Get(SocketOption option) const {
  const std::lock_guard lock(connection_->descriptor_mutex);
  const auto [level, name, type] = ToSystemOption(option);
  int number = 0;
  timeval time{};
  socklen_t size = type == SystemOption::Timeval ? sizeof time : sizeof number;
  if (connection_->socket.is_open())
    getsockopt(connection_->socket.native_handle(), level, name,
        type == SystemOption::Timeval ? static_cast<void*>(&time) : &number, &size);
  if (type == SystemOption::Timeval) return static_cast<int>(time.tv_sec * 1000 + time.tv_usec / 1000);
  return type == SystemOption::Seconds ? number * 1000 : number;
}

bool RunSockets(int wait) {
  Io::StartOrStopThread();
  return Io::Poll(wait);
}
bool HasOpenSockets() { return open_sockets > 0; }

}  // namespace engine
