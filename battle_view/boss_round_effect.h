#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// The maze's intro, which the battle's screen fills.
class BossRoundEffect : public Component {
 public:
  Ref<Picture> BossImage;
  Ref<Label> BossName;
};
