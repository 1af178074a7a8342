#pragma once
// How packets follow each other on a connection, in both directions. In front of each body stand three words of 16
// bits, low byte first: 0, the length of the whole frame, and the packet's id.
#include <optional>
#include <span>
#include <vector>

#include "protocol/packet.h"

namespace NetworkVeltrane {

constexpr std::size_t FrameHeader = 6, LongestFrame = 0xFFFF;

std::vector<std::uint8_t> Frame(const Packet& packet);  // empty if the body is too long to be sent

// Takes packets out of a stream that may be cut at any byte:
//   receive into Free(); reader.Received(count); while (auto packet = reader.Next()) ...
class FrameReader {
 public:
  static constexpr std::size_t BuffSize = 81920;

  std::span<std::uint8_t> Free();  // where the next bytes belong; there is always room
  void Received(std::size_t count) { end_ += count; }
  // Throws if no frame can begin like this. There is no telling where the next one would, so the connection has to end.
  // A frame without a body waits for the byte that follows it.
  std::optional<Packet> Next();

 private:
  std::vector<std::uint8_t> buffer_ = std::vector<std::uint8_t>(BuffSize);
  std::size_t begin_ = 0, end_ = 0;  // of what no packet was made from
};

}  // namespace NetworkVeltrane
