#include "tests/net/fake_server.h"

#include <sys/ioctl.h>
#include <sys/socket.h>

#include <thread>

#include "tests/wait_until.h"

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
    char next_byte;
    recv(connection, &next_byte, 1, MSG_PEEK);  // waits for data, but leaves it in the connection
    std::vector<Packet> packets;
    {
      const std::lock_guard lock(lock_);  // while data is neither in the connection nor in received_
      const auto space = reader.PrepareSpace();
      const ssize_t count = recv(connection, space.data(), space.size(), 0);
      if (count <= 0) break;
      reader.Received(static_cast<size_t>(count));
      while (const auto packet = reader.Next()) packets.push_back(*packet);
      received_.insert(received_.end(), packets.begin(), packets.end());
    }
    if (answer_)
      for (const Packet& packet : packets)
        for (const Packet& answer : answer_(packet)) Send(answer);
  }
  connection_ = -1;
}

// If the server's thread has not read everything yet that the client has sent, waits until it has. Otherwise, game time
// could pass while a test waits for a request, and the course of the test would depend on this thread's speed.
std::vector<FakeServer::Packet> FakeServer::Received() const {
  std::vector<Packet> received;
  const auto has_read_all = [&] {
    const std::lock_guard lock(lock_);
    int unread_bytes = 0;
    ioctl(connection_, FIONREAD, &unread_bytes);  // changes nothing if there is no connection
    received = received_;
    return unread_bytes == 0;
  };
  WaitUntil(has_read_all, std::this_thread::yield);
  return received;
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
