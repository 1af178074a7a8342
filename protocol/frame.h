#pragma once
// How packets are framed on a connection, in both directions. Each body is preceded by three little-endian 16-bit
// words: 0, the length of the whole frame, and the packet's id.
#include <optional>
#include <span>
#include <vector>

#include "protocol/packet.h"

namespace NetworkVeltrane {

constexpr std::size_t FrameHeaderSize = 6, MaxFrameSize = 0xFFFF;  // bytes

std::vector<std::uint8_t> Frame(const Packet& packet);  // empty if the body is too long to be sent

// Extracts packets from a stream that arrives in pieces of any size:
//   receive into FreeSpace(); reader.Received(count); while (auto packet = reader.Next()) ...
class FrameReader {
 public:
  static constexpr std::size_t BuffSize = 81920;

  std::span<std::uint8_t> FreeSpace();  // the space for the next received bytes; never empty
  void Received(std::size_t count) { end_ += count; }
  // Throws if the header is invalid. The connection must then be closed, since the start of the next frame is unknown.
  // Returns a frame without a body only after the first byte of the next frame has arrived.
  std::optional<Packet> Next();

 private:
  std::vector<std::uint8_t> buffer_ = std::vector<std::uint8_t>(BuffSize);
  std::size_t begin_ = 0, end_ = 0;  // range of the received bytes that are not read yet
};

}  // namespace NetworkVeltrane
