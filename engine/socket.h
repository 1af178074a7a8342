#pragma once
// TCP connections to numeric IP addresses.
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
  SocketError  // any other error
};

enum class SocketOption {
  NoDelay,
  KeepAlive,
  KeepAliveTime,
  KeepAliveInterval,
  AcknowledgeTimeout,  // ends the connection if sent data isn't acknowledged for so long, which KeepAlive can't detect
  SendTimeout,
  ReceiveTimeout
};

// An asynchronous socket. Its functions can be called on any thread, and return at once. Callbacks run on an I/O
// thread. While Clock::stepped is set, there is no such thread: callbacks run on the main thread within the frame, and
// functions can only be called there. A callback is kept until its operation has ended, so it may own the operation's
// buffer. After Close, no further callback begins, except for one that may begin at the same moment on the I/O thread.
class TcpSocket {
 public:
  using Done = std::function<void(SocketError)>;
  using Received = std::function<void(SocketError, size_t)>;

  TcpSocket(const std::string& address, int port);  // if the address is not numeric, Connect fails
  ~TcpSocket();                                     // calls Close
  TcpSocket(const TcpSocket&) = delete;

  void Connect(Done callback);
  // Calls `callback` when at least one byte has arrived. 0 bytes without an error mean that the other side has closed
  // the connection, or that `buffer` is empty.
  void Receive(std::span<std::uint8_t> buffer, Received callback);
  void Send(std::vector<std::uint8_t> data, Done callback);  // sends in the order of the calls
  void Shutdown();                                           // ends both directions after all data is sent
  void Close();  // closes the connection after all data is sent, or after a second in which no Send was completed

  bool connected() const;                    // whether the last operation succeeded; false after Close
  bool Established() const;                  // asks the system whether the connection exists at this moment
  void Set(SocketOption option, int value);  // times are in milliseconds
  int Get(SocketOption option) const;

 private:
  struct Connection;
  std::shared_ptr<Connection> connection_;
};

}  // namespace engine
