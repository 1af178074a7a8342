#pragma once
// The format in which client and server send packets over a connection. A frame consists of a header and the packet's
// body. The header has three little-endian 16-bit words: a zero, the length of the whole frame in bytes, and the
// packet's id.
#include <optional>
#include <span>
#include <vector>

#include "protocol/packet.h"

namespace NetworkVeltrane {

constexpr std::size_t FrameHeaderSize = 6, MaxFrameSize = 0xFFFF;  // in bytes

std::vector<std::uint8_t> Frame(const Packet& packet);  // empty if the body is too long to be sent

// Extracts packets from a stream that arrives in pieces of any size:
//   const auto count = receive(reader.PrepareSpace());
//   reader.Received(count);
//   while (auto packet = reader.Next()) ...
class FrameReader {
 public:
  static constexpr std::size_t BuffSize = 81920;

  std::span<std::uint8_t> PrepareSpace();  // the free space for the next received bytes; never empty
  void Received(std::size_t count) { end_ += count; }
  // Returns the next packet, or nothing if it has not arrived completely. Throws if the header is invalid. In this
  // case, the caller must close the connection, since the start of the next frame is unknown.
  // A packet without a body is only returned after the first byte of the next packet has arrived. This does no harm,
  // since the game sends no packets without a body.
  std::optional<Packet> Next();

 private:
  std::vector<std::uint8_t> buffer_ = std::vector<std::uint8_t>(BuffSize);
  std::size_t begin_ = 0, end_ = 0;  // range in buffer_ of the bytes that Next has not returned yet
};

}  // namespace NetworkVeltrane
