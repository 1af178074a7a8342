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
  LongestSilence,  // while what was sent is not acknowledged; no keep-alive is sent meanwhile
  SendTimeout,
  ReceiveTimeout
};

// Its operations return at once, on any thread. What they end with comes on an I/O thread, or, in a stepped run, on the
// main thread within the frame. A completion is kept until its operation has ended, so it may own what the operation
// uses. None begins once Close has returned on the thread that completions come on.
class TcpSocket {
 public:
  using Done = std::function<void(SocketError)>;
  using Received = std::function<void(SocketError, size_t)>;

  TcpSocket(const std::string& address, int port);  // an address that is not numeric makes Connect fail
  ~TcpSocket();                                     // closes
  TcpSocket(const TcpSocket&) = delete;

  void Connect(Done then);
  // At least one byte, as soon as there is any. None, without an error: the other side has closed, or `into` is empty.
  void Receive(std::span<std::uint8_t> into, Received then);
  void Send(std::vector<std::uint8_t> all, Done then);  // one after the other, in the order of the calls
  void Shutdown();                                      // both ways, after what was given to Send
  void Close();                                         // likewise, but within a second

  bool connected() const;                    // as the last operation left it
  bool Established() const;                  // as the system sees the connection now
  void Set(SocketOption option, int value);  // times in milliseconds
  int Get(SocketOption option) const;

 private:
  struct Connection;
  std::shared_ptr<Connection> connection_;
};

}  // namespace engine
