#pragma once
#include "core/singleton_mono.h"

namespace NetworkVeltrane {

// The connections, and what the player hears of them.
class SessionManager : public CSingletonMono<SessionManager> {
 public:
  void Init() {}
};

}  // namespace NetworkVeltrane
