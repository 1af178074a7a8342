#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// The intro of a battle in a maze. It shows the maze's boss.
class BossRoundEffect : public Component {
 public:
  Ref<Picture> BossImage;
  Ref<Label> BossName;
};
