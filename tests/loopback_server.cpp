#include "tests/loopback_server.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <stdexcept>

namespace tests {

static sockaddr_in LocalAddress(int port) {
  return {.sin_family = AF_INET,
      .sin_port = htons(static_cast<std::uint16_t>(port)),
      .sin_addr = {htonl(INADDR_LOOPBACK)},
      .sin_zero = {}};
}

LoopbackServer::LoopbackServer(std::function<void(int)> serve)
    : listener_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
  sockaddr_in address = LocalAddress(0);
  socklen_t size = sizeof address;
  auto* const generic_address = reinterpret_cast<sockaddr*>(&address);
  if (bind(listener_, generic_address, size) || listen(listener_, 16) || getsockname(listener_, generic_address, &size))
    throw std::runtime_error("no server");
  port_ = ntohs(address.sin_port);
  thread_ = std::thread([this, serve = std::move(serve)] {
    for (int connection; (connection = accept(listener_, nullptr, nullptr)) >= 0; close(connection)) serve(connection);
  });
}

LoopbackServer::~LoopbackServer() {
  shutdown(listener_, SHUT_RDWR);
  thread_.join();
  close(listener_);
}

int LoopbackServer::Connect(int port) {
  const int connection = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  const sockaddr_in address = LocalAddress(port);
  const int no_delay = 1;  // sends each write at once, however short
  setsockopt(connection, IPPROTO_TCP, TCP_NODELAY, &no_delay, sizeof no_delay);
  if (connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0) return connection;
  close(connection);
  throw std::runtime_error("no connection to port " + std::to_string(port));
}

std::string LoopbackServer::Read(int connection, const std::string& end) {
  std::string received;
  for (char c; !received.ends_with(end) && recv(connection, &c, 1, 0) == 1;) received += c;
  return received;
}

void LoopbackServer::Write(int connection, const std::string& bytes) {
  for (size_t sent = 0; sent < bytes.size();) {
    const ssize_t count = send(connection, bytes.data() + sent, bytes.size() - sent, MSG_NOSIGNAL);
    if (count <= 0) return;
    sent += static_cast<size_t>(count);
  }
}

void LoopbackServer::Reply(
    int connection, const std::string& status, const std::string& body, const std::string& more_headers) {
  Write(connection, "HTTP/1.1 " + status + "\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) +
                        "\r\n" + more_headers + "\r\n" + body);
}

}  // namespace tests
