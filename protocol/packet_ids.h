#pragma once
// The ids of messages. The messages are listed in packet_ids.inc instead of this header, so that a new message does not
// cause a rebuild of all files that include this header.
#include <cstdint>

namespace NetworkVeltrane {

constexpr std::uint16_t MAKEWORD(std::uint8_t main_command, std::uint8_t sub_command) {
  return main_command | sub_command << 8;
}

// The id of a message, for example PacketId<C2S_Login>. Defined only for the messages in packet_ids.inc.
template <class Message>
extern const std::uint16_t PacketId;

}  // namespace NetworkVeltrane
