#pragma once
#include <optional>

#include "protocol/packet.h"

namespace backend {

// A message with the id `answer` that contains only the result code of a refusal.
NetworkVeltrane::Packet Refusal(std::uint16_t answer, int result);

// The answer to a request whose handler has failed, or nothing if this type of request has no answer. If the answer has
// no field for a result code, it is empty. Clients need even an empty answer before they can repeat the request.
std::optional<NetworkVeltrane::Packet> RefusalOf(const NetworkVeltrane::Packet& request);

}  // namespace backend
