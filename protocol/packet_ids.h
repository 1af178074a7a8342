#pragma once
// The ids by which messages travel. This knows none of them, so that a new one costs only those who speak it: who reads
// or builds it includes its family's generated header, such as "protocol/login_generated.h".
#include <cstdint>

namespace NetworkVeltrane {

constexpr std::uint16_t MAKEWORD(std::uint8_t main_command, std::uint8_t sub_command) {
  return main_command | sub_command << 8;
}

// Of a message that is at least declared. One that packet_ids.inc lacks does not link.
template <class Message>
extern const std::uint16_t PacketId;

}  // namespace NetworkVeltrane
