#pragma once
#include "core/singleton_mono.h"

// Events that the operators run.
class GMEventManager : public CSingletonMono<GMEventManager> {
 public:
  void Initialize() {}
};
