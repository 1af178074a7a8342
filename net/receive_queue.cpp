#include "net/receive_queue.h"

namespace NetworkVeltrane {

void ReceiveQueue::TakeFrom(FrameReader& reader) {
  const std::lock_guard lock(lock_);
  while (auto packet = reader.Next()) arrived_.push_back(std::move(*packet));
}

std::optional<Packet> ReceiveQueue::Next() {
  if (next_ == taken_.size()) {
    taken_.clear();
    next_ = 0;
    const std::lock_guard lock(lock_);
    taken_.swap(arrived_);
  }
  if (taken_.empty()) return {};
  return std::move(taken_[next_++]);
}

}  // namespace NetworkVeltrane
