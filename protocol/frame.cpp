#include "protocol/frame.h"

#include <fmt/format.h>

namespace NetworkVeltrane {

std::vector<std::uint8_t> Frame(const Packet& packet) {
  const std::size_t length = FrameHeaderSize + packet.Body().size();
  if (length > MaxFrameSize) return {};
  std::vector<std::uint8_t> frame;
  frame.reserve(length);
  // The header consists of three 16-bit words, each with its low byte first. The first word is always 0.
  for (const std::size_t word : {std::size_t{0}, length, std::size_t{packet.Id()}}) {
    frame.push_back(word & 0xFF);
    frame.push_back(word >> 8);
  }
  frame.insert(frame.end(), packet.Body().begin(), packet.Body().end());
  return frame;
}

std::span<std::uint8_t> FrameReader::PrepareSpace() {
  std::copy(buffer_.begin() + begin_, buffer_.begin() + end_, buffer_.begin());
  end_ -= std::exchange(begin_, 0);
  return std::span(buffer_).subspan(end_);
}

std::optional<Packet> FrameReader::Next() {
  // Waits for the header and the first byte of the body. Every packet has a body, so this byte always comes.
  if (end_ - begin_ <= FrameHeaderSize) return {};
  const std::uint8_t* const frame = &buffer_[begin_];
  const std::size_t length = frame[2] | frame[3] << 8;
  const std::uint16_t id = frame[4] | frame[5] << 8;
  if (length < FrameHeaderSize || id == 0)
    throw std::runtime_error(fmt::format("a frame of {} bytes, id {}", length, id));
  if (end_ - begin_ < length) return {};
  begin_ += length;
  return Packet(id, {frame + FrameHeaderSize, length - FrameHeaderSize});
}

}  // namespace NetworkVeltrane
