#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// The intro of a maze, with the picture and the name of its boss. BattleUI sets both.
class BossRoundEffect : public Component {
 public:
  Ref<Picture> BossImage;
  Ref<Label> BossName;
};
