#pragma once
// The ids of messages. This header contains no message's name, so that a new message only rebuilds the files that use
// it. These files include the generated header of the message, such as "protocol/login_generated.h".
#include <cstdint>

namespace NetworkVeltrane {

constexpr std::uint16_t MAKEWORD(std::uint8_t main_command, std::uint8_t sub_command) {
  return main_command | sub_command << 8;
}

// A forward declaration of the message is enough. A message that packet_ids.inc does not list causes a linker error.
template <class Message>
extern const std::uint16_t PacketId;

}  // namespace NetworkVeltrane
