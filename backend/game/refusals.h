#pragma once
#include <optional>

#include "protocol/packet.h"

namespace backend {

// An answer that holds nothing but why it is refused.
NetworkVeltrane::Packet Refusal(std::uint16_t answer, int result);

// The answer to a request that failed: a refusal, also where an answer has no result. Clients keep a request's gate
// shut until its answer comes. None for requests that have no answer.
std::optional<NetworkVeltrane::Packet> RefusalOf(const NetworkVeltrane::Packet& request);

}  // namespace backend
