#pragma once
#include <optional>

#include "protocol/packet.h"

namespace backend {

// A message with the id `answer` that contains only the result code of a refusal.
NetworkVeltrane::Packet Refusal(std::uint16_t answer, int result);

// The answer to a request whose handler has failed, or nothing if the request has no answer. It must be sent even if it
// has no field for a result code, since clients don't send a request again before the answer has come.
std::optional<NetworkVeltrane::Packet> RefusalOf(const NetworkVeltrane::Packet& request);

}  // namespace backend
