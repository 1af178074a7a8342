#include "backend/game/connection.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>

namespace backend {

static constexpr size_t MaxUnsentBytes = 8 << 20;  // a client is disconnected if more data waits to be sent to it

// Whether the last call on a socket has failed only because the socket wasn't ready or a signal interrupted the call.
static bool CanRetry() { return errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR; }

Connection::~Connection() { close(socket_); }

bool Connection::Receive(engine::Callback<const NetworkVeltrane::Packet&> handle) {
  const std::span<std::uint8_t> free = reader_.PrepareSpace();
  const ssize_t count = recv(socket_, free.data(), free.size(), 0);
  if (count <= 0) return count < 0 && CanRetry();
  reader_.Received(static_cast<size_t>(count));
  try {
    while (const auto packet = reader_.Next()) handle(*packet);
  } catch (const std::exception& fault) {
    engine::Report(fault.what());
    return false;
  }
  return true;
}

void Connection::Send(const NetworkVeltrane::Packet& packet) {
  const std::vector<std::uint8_t> frame = NetworkVeltrane::Frame(packet);
  if (frame.empty()) throw std::length_error(Describe(packet) + " is too long to be sent");
  uncommitted_.append(frame.begin(), frame.end());
}

bool Connection::Flush() {
  while (!unsent_.empty()) {
    const ssize_t count = send(socket_, unsent_.data(), unsent_.size(), MSG_NOSIGNAL);
    if (count < 0) return CanRetry() && unsent_.size() < MaxUnsentBytes;
    unsent_.erase(0, static_cast<size_t>(count));
  }
  return true;
}

Listener::Listener(int port) : socket_(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0)) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(static_cast<std::uint16_t>(port));
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof address;
  auto* const generic_address = reinterpret_cast<sockaddr*>(&address);
  const int on = 1;  // for SO_REUSEADDR, which lets a new server use the port right after an old one has ended
  if (setsockopt(socket_, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on) || bind(socket_, generic_address, size) ||
      listen(socket_, 64) || getsockname(socket_, generic_address, &size)) {
    const int error = errno;
    close(socket_);
    throw std::system_error(error, std::generic_category(), "port " + std::to_string(port));
  }
  port_ = ntohs(address.sin_port);
}

Listener::~Listener() { close(socket_); }

int Listener::Accept() const {
  const int socket = accept4(socket_, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK);
  if (socket < 0) return socket;
  // TCP_NODELAY sends small packets at once. With the other settings, the operating system closes a connection whose
  // client has not answered for 30 seconds.
  const struct {
    int level, option, value;
  } settings[] = {{IPPROTO_TCP, TCP_NODELAY, 1}, {SOL_SOCKET, SO_KEEPALIVE, 1}, {IPPROTO_TCP, TCP_KEEPIDLE, 10},
      {IPPROTO_TCP, TCP_KEEPINTVL, 5}, {IPPROTO_TCP, TCP_USER_TIMEOUT, 30'000}};
  for (const auto& [level, option, value] : settings) setsockopt(socket, level, option, &value, sizeof value);
  return socket;
}

}  // namespace backend
