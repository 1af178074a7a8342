#pragma once
#include <optional>

#include "protocol/packet.h"

namespace backend {

// An answer that contains only the result code.
NetworkVeltrane::Packet Refusal(std::uint16_t answer_id, int result);

// Returns the answer to a request whose handler has failed, or nothing if this type of request has no answer.
// Without an answer, the client would send no more requests of this type.
std::optional<NetworkVeltrane::Packet> RefusalForFailedRequest(const NetworkVeltrane::Packet& request);

}  // namespace backend
