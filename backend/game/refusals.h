#pragma once
#include <optional>

#include "protocol/packet.h"

namespace backend {

// An answer that contains only the result code.
NetworkVeltrane::Packet Refusal(std::uint16_t answer_id, int result);

// Returns the answer to a request whose handler has failed. The client waits for this answer before it sends another
// request of the same type. Returns nothing if requests of this type are never answered.
std::optional<NetworkVeltrane::Packet> RefusalForFailedRequest(const NetworkVeltrane::Packet& request);

}  // namespace backend
