#include "protocol/packet.h"

#include <fmt/format.h>

#include <cstring>

namespace NetworkVeltrane {

template <class Message>
constexpr std::uint16_t PacketIdValue = 0;  // specialized below for each message in packet_ids.inc
template <class Message>
const std::uint16_t PacketId = PacketIdValue<Message>;

// The header only declares PacketId. Here, each message in packet_ids.inc gets its number, and its PacketId is defined
// for all other files. PacketId itself isn't specialized, since all files that use it would have to see that.
#define PACKET(main_command, sub_command, Message)                                      \
  struct Message;                                                                       \
  template <>                                                                           \
  constexpr std::uint16_t PacketIdValue<Message> = MAKEWORD(main_command, sub_command); \
  template const std::uint16_t PacketId<Message>;
#include "protocol/packet_ids.inc"
#undef PACKET

namespace {

std::string_view Name(std::uint16_t id) {
  switch (id) {
#define PACKET(main_command, sub_command, Message) \
  case MAKEWORD(main_command, sub_command): return #Message;
#include "protocol/packet_ids.inc"
#undef PACKET
    default: return "unknown message";
  }
}

}  // namespace

Packet::Packet(std::uint16_t id, std::span<const std::uint8_t> body) : id_(id), size_(body.size()) {
  constexpr std::size_t WordSize = sizeof(std::uint64_t);
  auto words = std::make_shared_for_overwrite<std::uint64_t[]>((size_ + WordSize - 1) / WordSize);
  if (size_) std::memcpy(words.get(), body.data(), size_);
  words_ = std::move(words);
}

std::string Describe(const Packet& packet) {
  return fmt::format(
      "{} {}/{}, {} bytes", Name(packet.Id()), packet.Id() & 0xFF, packet.Id() >> 8, packet.Body().size());
}

}  // namespace NetworkVeltrane
