#pragma once
#include <optional>

#include "protocol/packet.h"

namespace backend {

// An answer that holds only the result code of a refusal.
NetworkVeltrane::Packet Refusal(std::uint16_t answer, int result);

// The answer to a request whose handler has failed, or nothing for a request that has none. It is sent even if it can
// hold no result code: clients don't send a request again before its answer has come.
std::optional<NetworkVeltrane::Packet> RefusalOf(const NetworkVeltrane::Packet& request);

}  // namespace backend
