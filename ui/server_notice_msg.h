#pragma once
#include "engine/engine.h"

// The operators' notice that scrolls over everything.
class ServerNoticeMSG : public Component {
 public:
  void SetMessgae(const std::string&, int, float) {}
};
