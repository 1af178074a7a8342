#pragma once
#include <string>

#include "protocol/frame.h"

namespace backend {

// A client's socket. Nothing waits: what can't be sent yet is kept until it can.
class Connection {
 public:
  explicit Connection(int socket) : socket_(socket) {}
  ~Connection();
  Connection(const Connection&) = delete;

  int socket() const { return socket_; }

  // Hands over the packets that have come. False when the client has gone, or sends what is no packet.
  bool Receive(engine::Callback<const NetworkVeltrane::Packet&> take);
  // Sends with the next Flush. Until Keep it can still be taken back.
  void Send(const NetworkVeltrane::Packet& packet);
  void Keep() { unsent_ += std::exchange(unsure_, {}); }
  void TakeBack() { unsure_.clear(); }
  bool Flush();  // false when the client has gone
  bool HasMore() const { return !unsent_.empty(); }

 private:
  const int socket_;
  NetworkVeltrane::FrameReader reader_;
  std::string unsent_, unsure_;
};

// A listening socket of this machine alone; port 0 takes a free one. Throws when the port is taken.
class Listener {
 public:
  explicit Listener(int port);
  ~Listener();
  Listener(const Listener&) = delete;

  int socket() const { return socket_; }
  int port() const { return port_; }
  int Accept() const;  // -1 when nobody is there any more, or errno says why he can't be let in

 private:
  int socket_, port_ = 0;
};

}  // namespace backend
