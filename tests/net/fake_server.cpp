#include "tests/net/fake_server.h"

#include <sys/socket.h>

namespace tests {

FakeServer::FakeServer(std::function<Answers(const Packet&)> answer)
    : answer_(std::move(answer)),
      loopback_(std::make_unique<LoopbackServer>([this](int connection) { Serve(connection); })) {}

FakeServer::~FakeServer() {
  is_closing_ = true;  // if a client connects from now on, Serve returns at once
  Disconnect();
  loopback_.reset();
}

void FakeServer::Serve(int connection) {
  connection_ = connection;
  if (is_closing_) return;
  NetworkVeltrane::FrameReader reader;
  while (true) {
    const auto space = reader.PrepareSpace();
    const ssize_t count = recv(connection, space.data(), space.size(), 0);
    if (count <= 0) break;
    reader.Received(static_cast<size_t>(count));
    while (const auto packet = reader.Next()) {
      {
        const std::lock_guard lock(lock_);
        received_.push_back(*packet);
      }
      if (answer_)
        for (const Packet& answer : answer_(*packet)) Send(answer);
    }
  }
  connection_ = -1;
}

std::vector<FakeServer::Packet> FakeServer::Received() const {
  const std::lock_guard lock(lock_);
  return received_;
}

FakeServer::Packet FakeServer::Last() const {
  const std::vector<Packet> all = Received();
  return all.empty() ? Packet() : all.back();
}

std::string FakeServer::Names() const {
  std::string names;
  for (const Packet& packet : Received()) {
    const std::string description = Describe(packet);
    names += (names.empty() ? "" : " ") + description.substr(0, description.find(' '));
  }
  return names;
}

void FakeServer::Send(const std::string& bytes) { LoopbackServer::Write(connection_, bytes); }

void FakeServer::Send(const Packet& packet) {
  const auto frame = NetworkVeltrane::Frame(packet);
  Send(std::string(frame.begin(), frame.end()));
}

void FakeServer::Disconnect() {
  if (const int connection = connection_; connection >= 0) shutdown(connection, SHUT_RDWR);
}

}  // namespace tests
