#pragma once
#include <string>

#include "protocol/frame.h"

namespace backend {

// A client's socket. It never blocks: data that can't be sent yet is buffered.
class Connection {
 public:
  explicit Connection(int socket) : socket_(socket) {}
  ~Connection();
  Connection(const Connection&) = delete;

  int socket() const { return socket_; }

  // Calls `handle` for each packet that has arrived. Returns false if the client has disconnected or sent invalid data.
  bool Receive(engine::Callback<const NetworkVeltrane::Packet&> handle);
  // Queues the packet. After Commit, the next Flush sends it; RollBack drops all packets since the last Commit.
  void Send(const NetworkVeltrane::Packet& packet);
  void Commit() { unsent_ += std::exchange(uncommitted_, {}); }
  void RollBack() { uncommitted_.clear(); }
  bool Flush();  // returns false if the client has disconnected, or has left too much data unread
  bool HasUnsent() const { return !unsent_.empty(); }

 private:
  const int socket_;
  NetworkVeltrane::FrameReader reader_;
  std::string unsent_, uncommitted_;
};

// A listening socket that only this machine can reach. Port 0 stands for any free port. Throws if the port is in use.
class Listener {
 public:
  explicit Listener(int port);
  ~Listener();
  Listener(const Listener&) = delete;

  int socket() const { return socket_; }
  int port() const { return port_; }
  int Accept() const;  // returns the new client's socket; -1 if no client waits (errno is EAGAIN), or on an error

 private:
  int socket_, port_ = 0;
};

}  // namespace backend
