#pragma once
#include <optional>

#include "protocol/packet.h"

namespace backend {

// A message with the id `answer` that contains only the result code of a refusal.
NetworkVeltrane::Packet Refusal(std::uint16_t answer, int result);

// The answer to a request whose handler has failed. Without it, the client could not repeat the request. Returns
// nothing if this type of request has no answer.
std::optional<NetworkVeltrane::Packet> RefusalOf(const NetworkVeltrane::Packet& request);

}  // namespace backend
