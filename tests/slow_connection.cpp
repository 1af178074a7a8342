#include "tests/slow_connection.h"

#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <array>

#include "engine/engine.h"
#include "engine/main_thread.h"
#include "tests/loopback_server.h"

using engine::Clock;

namespace tests {

SlowConnection::SlowConnection(const GameServer& game_server, unsigned seed, const Delay& delay)
    : delay(delay), game_server_(game_server), random_(seed) {
  TransferInEachFrame();
}

SlowConnection::~SlowConnection() {
  for (const Connection& connection : connections_) connection.CloseSockets();
}

void SlowConnection::Connection::CloseSockets() const {
  close(to_server.source);
  close(to_server.target);
}

void SlowConnection::TransferInEachFrame() {
  engine::MainThread::Post(engine::Action<>{this, [this] {
    TransferInEachFrame();
    Transfer();
  }});
}

void SlowConnection::Transfer() {
  constexpr double PauseLength = 5;  // seconds
  if (delay.seconds_between_pauses > 0 && Clock::real >= next_pause_start_) {
    // In the first call, next_pause_start_ is 0. This call only chooses when the first pause begins.
    if (next_pause_start_ > 0) pause_end_ = Clock::real + PauseLength;
    next_pause_start_ = Clock::real + PauseLength + delay.seconds_between_pauses * (0.5 + RandomFraction());
  }
  if (Clock::real < pause_end_) return;
  for (int client; (client = listener_.Accept()) >= 0;) Connect(client);
  for (Connection& connection : connections_) {
    Receive(connection.to_server);
    connection.has_ended = !SendArrivedPieces(connection.to_server);
  }
  // Waits until the server has answered all messages. If it didn't wait, the course of the test would depend on the
  // server's speed, and not only on the seed.
  game_server_.WaitForAnswers();
  for (Connection& connection : connections_) {
    Receive(connection.to_client);
    connection.has_ended |= !SendArrivedPieces(connection.to_client);
  }
  std::erase_if(connections_, [](const Connection& connection) {
    if (connection.has_ended) connection.CloseSockets();
    return connection.has_ended;
  });
}

void SlowConnection::Connect(int client) try {
  const int server = LoopbackServer::Connect(game_server_.port());
  connections_.push_back({.to_server = {client, server}, .to_client = {server, client}});
} catch (const std::runtime_error&) {  // the server is not running
  close(client);
}

bool SlowConnection::IsBusy() const {
  const auto has_pieces = [](const Connection& connection) {
    return !connection.to_server.pieces.empty() || !connection.to_client.pieces.empty();
  };
  return Clock::real < pause_end_ || std::ranges::any_of(connections_, has_pieces);
}

void SlowConnection::Receive(Direction& direction) {
  if (direction.is_source_closed) return;
  std::string received;
  std::array<char, 1 << 16> buffer;
  ssize_t count = 0;
  while ((count = recv(direction.source, buffer.data(), buffer.size(), MSG_DONTWAIT)) > 0) {
    received.append(buffer.data(), static_cast<size_t>(count));
    // Waits until the server has sent the next part of a message that is larger than the socket's buffer. Without this
    // call, the loop could end in the middle of the message.
    game_server_.WaitForAnswers();
  }
  direction.is_source_closed = count == 0 || errno != EAGAIN;
  if (!received.empty() || direction.is_source_closed) AddPieces(direction, std::move(received));
}

void SlowConnection::AddPieces(Direction& direction, std::string received) {
  const double travel_time = delay.min + (delay.max - delay.min) * RandomFraction();
  double& arrival_time = direction.last_arrival_time;
  arrival_time = std::max(arrival_time, Clock::real + travel_time);
  const bool arrives_in_two_pieces = travel_time > 0 && received.size() > 1 && random_() % 3 == 0;
  if (arrives_in_two_pieces) {
    const size_t first_size = 1 + random_() % (received.size() - 1);
    direction.pieces.push_back({arrival_time, received.substr(0, first_size)});
    received.erase(0, first_size);
    arrival_time += 0.1 * RandomFraction();
  }
  if (!received.empty()) direction.pieces.push_back({arrival_time, std::move(received)});
  if (direction.is_source_closed) direction.pieces.push_back({arrival_time, ""});  // marks the end of the connection
}

bool SlowConnection::SendArrivedPieces(Direction& direction) {
  std::deque<Piece>& pieces = direction.pieces;
  for (; !pieces.empty() && pieces.front().arrival_time <= Clock::real; pieces.pop_front()) {
    std::string& bytes = pieces.front().bytes;
    if (bytes.empty()) return false;
    const ssize_t count = send(direction.target, bytes.data(), bytes.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
    if (count < 0 && (errno == EAGAIN || errno == EINTR)) return true;
    // The target has closed the connection, so the piece is dropped. Receive detects the closed connection when
    // it reads from the same socket for the opposite direction.
    if (count < 0) continue;
    bytes.erase(0, static_cast<size_t>(count));
    if (!bytes.empty()) return true;
  }
  return true;
}

}  // namespace tests
