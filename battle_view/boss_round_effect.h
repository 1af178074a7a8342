#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// The intro of a maze. BattleUI sets the boss's picture and name.
class BossRoundEffect : public Component {
 public:
  Ref<Picture> BossImage;
  Ref<Label> BossName;
};
