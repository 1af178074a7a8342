#pragma once
#include <optional>

#include "protocol/packet.h"

namespace backend {

// An answer that contains only the result code.
NetworkVeltrane::Packet Refusal(std::uint16_t answer_id, int result);

// Returns the answer to a request whose handler has failed, or nothing if this type of request has no answer.
// Until the client gets an answer, it sends no other request of the same type.
std::optional<NetworkVeltrane::Packet> RefusalForFailedRequest(const NetworkVeltrane::Packet& request);

}  // namespace backend
