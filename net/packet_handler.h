#pragma once
#include "core/singleton.h"

namespace NetworkVeltrane {

// Who handles which packet.
class PacketHandler : public Singleton<PacketHandler> {
 public:
  void RemoveAllAction() {}
};

}  // namespace NetworkVeltrane
