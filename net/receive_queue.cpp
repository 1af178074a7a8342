#include "net/receive_queue.h"

namespace NetworkVeltrane {

void ReceiveQueue::TakeFrom(FrameReader& reader) {
  const std::lock_guard lock(lock_);
  while (auto packet = reader.Next()) arrived_.push_back(std::move(*packet));
}

std::optional<Packet> ReceiveQueue::Next() {
  if (next_ == for_main_thread_.size()) {
    for_main_thread_.clear();
    next_ = 0;
    const std::lock_guard lock(lock_);
    for_main_thread_.swap(arrived_);
  }
  if (for_main_thread_.empty()) return {};
  return std::move(for_main_thread_[next_++]);
}

}  // namespace NetworkVeltrane
