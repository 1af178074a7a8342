#pragma once
#include <mutex>
#include <optional>
#include <vector>

#include "protocol/frame.h"

namespace NetworkVeltrane {

// Passes packets from the I/O thread, which receives them, to the main thread, which handles them.
class ReceiveQueue {
 public:
  void TakeFrom(FrameReader& reader);  // throws if a packet is damaged; earlier packets stay in the queue
  std::optional<Packet> Next();        // to be called by the main thread

 private:
  std::mutex lock_;
  std::vector<Packet> arrived_;
  // The packets that Next returns. They are moved here from arrived_ all at once, so that Next seldom locks.
  std::vector<Packet> for_main_thread_;
  std::size_t next_ = 0;  // index in for_main_thread_ of the packet that Next returns next
};

}  // namespace NetworkVeltrane
