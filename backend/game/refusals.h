#pragma once
#include <optional>

#include "protocol/packet.h"

namespace backend {

// The answer to a request that failed: an empty one, whose result is no success. Clients keep a request's gate shut
// until its answer comes. None for requests that have no answer.
std::optional<NetworkVeltrane::Packet> Refusal(const NetworkVeltrane::Packet& request);

}  // namespace backend
