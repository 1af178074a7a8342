#pragma once
#include <atomic>
#include <mutex>

#include "protocol/frame.h"
#include "tests/loopback.h"

namespace tests {

// The game server of one test. It notes what arrives, and answers each packet as it is told.
class Peer {
 public:
  using Packet = NetworkVeltrane::Packet;
  using Answers = std::vector<Packet>;

  explicit Peer(std::function<Answers(const Packet&)> answer = nullptr);
  ~Peer();

  int port() const { return loopback_->port(); }
  std::vector<Packet> Received() const;
  Packet Last() const;                  // an empty one before the first
  std::string Names() const;            // "C2S_Time_Sync C2S_Login"
  void Send(const std::string& bytes);  // to who is connected
  void Send(const Packet& packet);
  void Cut();

 private:
  void Serve(int connection);

  mutable std::mutex lock_;
  std::vector<Packet> received_;
  std::function<Answers(const Packet&)> answer_;
  std::atomic<int> connection_ = -1;
  std::atomic<bool> ends_ = false;
  std::unique_ptr<Loopback> loopback_;
};

}  // namespace tests
