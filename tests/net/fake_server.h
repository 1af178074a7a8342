#pragma once
#include <atomic>
#include <mutex>

#include "protocol/frame.h"
#include "tests/loopback_server.h"

namespace tests {

// A game server for one test. It records the packets that arrive, and answers each with what `answer` returns.
class FakeServer {
 public:
  using Packet = NetworkVeltrane::Packet;
  using Answers = std::vector<Packet>;

  explicit FakeServer(std::function<Answers(const Packet&)> answer = nullptr);
  ~FakeServer();

  int port() const { return loopback_->port(); }
  std::vector<Packet> Received() const;
  Packet Last() const;                  // an empty packet if none has arrived
  std::string Names() const;            // names of all received packets, such as "C2S_Time_Sync C2S_Login"
  void Send(const std::string& bytes);  // to the connected client
  void Send(const Packet& packet);
  void Disconnect();

 private:
  void Serve(int connection);

  mutable std::mutex lock_;
  std::vector<Packet> received_;
  std::function<Answers(const Packet&)> answer_;
  std::atomic<int> connection_ = -1;
  std::atomic<bool> is_closing_ = false;
  std::unique_ptr<LoopbackServer> loopback_;
};

}  // namespace tests
