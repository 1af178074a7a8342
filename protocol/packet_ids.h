#pragma once
// The messages that travel on their own, and the ids by which they do. They are only declared here: who reads or builds
// one includes its family's generated header, such as "protocol/login_generated.h".
#include <cstdint>

namespace NetworkVeltrane {

constexpr std::uint16_t MAKEWORD(std::uint8_t main_command, std::uint8_t sub_command) {
  return main_command | sub_command << 8;
}

template <class Message>
constexpr std::uint16_t PacketId = Message::HasNoPacketId;

#define PACKET(main_command, sub_command, Message) \
  struct Message;                                  \
  template <>                                      \
  inline constexpr std::uint16_t PacketId<Message> = MAKEWORD(main_command, sub_command);
#include "protocol/packet_ids.inc"
#undef PACKET

}  // namespace NetworkVeltrane
