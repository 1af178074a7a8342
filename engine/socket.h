#pragma once
// TCP connections to numeric addresses.
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace engine {

enum class SocketError {
  Success,
  InvalidArgument,
  AddressFamilyNotSupported,
  ConnectionRefused,
  ConnectionReset,
  ConnectionAborted,
  TimedOut,
  NetworkUnreachable,
  HostUnreachable,
  NotConnected,
  Shutdown,
  OperationAborted,
  SocketError  // any other
};

enum class SocketOption {
  NoDelay,
  KeepAlive,
  KeepAliveTime,
  KeepAliveInterval,
  AcknowledgeTimeout,  // how long sent data may stay unacknowledged; no keep-alive is sent meanwhile
  SendTimeout,
  ReceiveTimeout
};

// An asynchronous socket. All operations can be called on any thread, and return at once. Their callbacks run on an I/O
// thread or, when Clock::stepped is set, on the main thread within the frame. A callback is kept until its operation
// has ended, so it may own the operation's buffer. Once Close was called on the thread of the callbacks, no further
// callback begins.
class TcpSocket {
 public:
  using Done = std::function<void(SocketError)>;
  using Received = std::function<void(SocketError, size_t)>;

  TcpSocket(const std::string& address, int port);  // an address that is not numeric makes Connect fail
  ~TcpSocket();                                     // closes
  TcpSocket(const TcpSocket&) = delete;

  void Connect(Done then);
  // Calls `then` when at least one byte has arrived. 0 bytes without an error mean that the other side has closed the
  // connection, or that `into` is empty.
  void Receive(std::span<std::uint8_t> into, Received then);
  void Send(std::vector<std::uint8_t> all, Done then);  // sends in the order of the calls
  void Shutdown();                                      // in both directions, after everything is sent
  void Close();                                         // when everything is sent, or nothing could be for a second

  bool connected() const;                    // according to the last operation
  bool Established() const;                  // according to the system, at this moment
  void Set(SocketOption option, int value);  // times in milliseconds
  int Get(SocketOption option) const;

 private:
  struct Connection;
  std::shared_ptr<Connection> connection_;
};

}  // namespace engine
