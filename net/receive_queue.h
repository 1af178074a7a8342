#pragma once
#include <mutex>
#include <optional>
#include <vector>

#include "protocol/frame.h"

namespace NetworkVeltrane {

// Passes packets from the I/O thread, which receives them, to the main thread, which handles them.
class ReceiveQueue {
 public:
  // Called by the I/O thread to add the packets that `reader` has received. If a packet is damaged, adds the packets
  // before it, and throws an exception.
  void TakeFrom(FrameReader& reader);
  std::optional<Packet> Next();  // called by the main thread

 private:
  std::mutex lock_;
  std::vector<Packet> arrived_;
  // The packets that Next returns. They are moved here from arrived_ all at once, so that Next seldom locks.
  std::vector<Packet> for_main_thread_;
  std::size_t next_ = 0;  // index in for_main_thread_ of the first packet that Next has not returned yet
};

}  // namespace NetworkVeltrane
