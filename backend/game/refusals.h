#pragma once
#include <optional>

#include "protocol/packet.h"

namespace backend {

// An answer that contains only the result code.
NetworkVeltrane::Packet Refusal(std::uint16_t answer_id, int result);

// The answer to a request whose handler has failed. The client waits for it before it sends such a request again.
// Returns nothing if this type of request has no answer.
std::optional<NetworkVeltrane::Packet> RefusalOf(const NetworkVeltrane::Packet& request);

}  // namespace backend
