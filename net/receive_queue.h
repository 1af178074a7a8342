#pragma once
#include <mutex>
#include <optional>
#include <vector>

#include "protocol/frame.h"

namespace NetworkVeltrane {

// Packets on their way from the thread on which they arrive to the frame in which they are handled.
class ReceiveQueue {
 public:
  void TakeFrom(FrameReader& reader);  // what stands before a damaged frame still counts
  std::optional<Packet> Next();        // for one thread only

 private:
  std::mutex lock_;
  std::vector<Packet> arrived_;
  std::vector<Packet> taken_;  // from there, all at once
  std::size_t next_ = 0;       // of these
};

}  // namespace NetworkVeltrane
