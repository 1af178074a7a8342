#pragma once
// TCP connections to numeric IP addresses.
#include <atomic>
#include <chrono>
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
  AcknowledgeTimeout,  // the connection ends if sent data isn't acknowledged within this time
  SendTimeout,
  ReceiveTimeout
};

// An asynchronous socket: its functions don't wait for the network, but call back when they are done. They can be
// called on any thread.
//
// Callbacks run on an I/O thread. After Close, no new callback starts, but one may still be running. In tests and
// headless runs (Clock::simulated), there is no I/O thread: everything happens on the main thread.
class TcpSocket {
 public:
  using Done = std::function<void(SocketError)>;
  using Received = std::function<void(SocketError, size_t)>;

  TcpSocket(const std::string& address, int port);  // if the address is not numeric, Connect fails
  ~TcpSocket();                                     // calls Close
  TcpSocket(const TcpSocket&) = delete;

  void Connect(Done callback);
  // Calls `callback` when at least one byte has arrived, or with 0 bytes when the other side has closed the connection.
  // `buffer` must not be empty. It must exist until `callback` is destroyed, so the callback should own it.
  void Receive(std::span<std::uint8_t> buffer, Received callback);
  void Send(std::vector<std::uint8_t> data, Done callback);  // sends in the order of the calls
  // Ends the connection when all data has been sent. Unlike Close, Shutdown lets the callbacks of Send and Receive run.
  void Shutdown();
  // Returns at once. The connection closes when all data that was passed to Send has been sent. It closes earlier if
  // sending the data of a single call of Send takes longer than close_timeout.
  void Close();
  static inline std::atomic close_timeout = std::chrono::milliseconds(1000);

  bool last_operation_succeeded() const;     // false after Close
  bool Established() const;                  // asks the system whether the connection exists at this moment
  void Set(SocketOption option, int value);  // times are in milliseconds
  int Get(SocketOption option) const;

 private:
  struct Connection;
  std::shared_ptr<Connection> connection_;
};

}  // namespace engine
