#pragma once
// The ids of messages. Files that use a message also include its generated header, such as
// "protocol/login_generated.h". packet_ids.h itself contains no names of messages, so that a new message does not cause
// a rebuild of all files.
#include <cstdint>

namespace NetworkVeltrane {

constexpr std::uint16_t MAKEWORD(std::uint8_t main_command, std::uint8_t sub_command) {
  return main_command | sub_command << 8;
}

// For example, PacketId<C2S_Login>. The message only needs a forward declaration. If packet_ids.inc does not list it,
// the linker reports an error.
template <class Message>
extern const std::uint16_t PacketId;

}  // namespace NetworkVeltrane
