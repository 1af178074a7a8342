#pragma once
#include "core/singleton_mono.h"

// Ready instances of what battles create and drop all the time.
class ObjectPoolManager : public CSingletonMono<ObjectPoolManager> {
 public:
  void ClearManager() {}
  void PreLoadEnd() {}
};
