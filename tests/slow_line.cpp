#include "tests/slow_line.h"

#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <array>

#include "engine/engine.h"
#include "engine/main_thread.h"
#include "tests/loopback.h"

using engine::Clock;

namespace tests {

SlowLine::SlowLine(const GameServer& game, unsigned seed, const Delay& delay)
    : delay(delay), game_(game), chance_(seed) {
  CarryOnEachFrame();
}

SlowLine::~SlowLine() {
  for (const Line& line : lines_) {
    close(line.up.from);
    close(line.up.to);
  }
}

void SlowLine::CarryOnEachFrame() {
  engine::MainThread::Post(engine::Action<>{this, [this] {
    CarryOnEachFrame();
    Carry();
  }});
}

// Waits for the server's answers within the frame, so that runs with the same seed are the same.
void SlowLine::Carry() {
  constexpr double Pause = 5;
  if (delay.pauses > 0 && Clock::real >= pause_begins_) {
    if (pause_begins_ > 0) pause_ends_ = Clock::real + Pause;
    pause_begins_ = Clock::real + Pause + delay.pauses * (0.5 + RandomFraction());
  }
  if (Clock::real < pause_ends_) return;
  for (int client; (client = door_.Accept()) >= 0;) Open(client);
  for (Line& line : lines_) {
    Take(line.up);
    line.over = !Deliver(line.up);
  }
  game_.WaitForAnswers();
  for (Line& line : lines_) {
    Take(line.down);
    line.over |= !Deliver(line.down);
  }
  std::erase_if(lines_, [](const Line& line) { return line.over && (close(line.up.from), close(line.up.to), true); });
}

void SlowLine::Open(int client) try {
  const int server = Loopback::Connect(game_.port());
  lines_.push_back({.up = {client, server}, .down = {server, client}});
} catch (const std::runtime_error&) {  // the server does not run
  close(client);
}

bool SlowLine::IsBusy() const {
  const auto carries = [](const Line& line) { return !line.up.pieces.empty() || !line.down.pieces.empty(); };
  return Clock::real < pause_ends_ || std::ranges::any_of(lines_, carries);
}

void SlowLine::Take(Way& way) {
  if (way.ended) return;
  std::string all;
  std::array<char, 1 << 16> bytes;
  ssize_t count = 0;
  while ((count = recv(way.from, bytes.data(), bytes.size(), MSG_DONTWAIT)) > 0) {
    all.append(bytes.data(), static_cast<size_t>(count));
    game_.WaitForAnswers();  // the server sends a long message in several parts
  }
  way.ended = count == 0 || errno != EAGAIN;
  if (all.empty() && !way.ended) return;
  const double takes = delay.least + (delay.most - delay.least) * RandomFraction();
  way.last = std::max(way.last, Clock::real + takes);
  if (takes > 0 && all.size() > 1 && chance_() % 3 == 0) {
    const size_t cut = 1 + chance_() % (all.size() - 1);
    way.pieces.push_back({way.last, all.substr(0, cut)});
    all.erase(0, cut);
    way.last += 0.1 * RandomFraction();
  }
  if (!all.empty()) way.pieces.push_back({way.last, std::move(all)});
  if (way.ended) way.pieces.push_back({way.last, ""});
}

// Drops messages to a side that has closed the connection: Take notices the closing when it reads from that side.
bool SlowLine::Deliver(Way& way) {
  for (; !way.pieces.empty() && way.pieces.front().due <= Clock::real; way.pieces.pop_front()) {
    std::string& bytes = way.pieces.front().bytes;
    if (bytes.empty()) return false;
    const ssize_t count = send(way.to, bytes.data(), bytes.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
    if (count < 0 && (errno == EAGAIN || errno == EINTR)) return true;
    if (count < 0) continue;
    bytes.erase(0, static_cast<size_t>(count));
    if (!bytes.empty()) return true;
  }
  return true;
}

}  // namespace tests
