#pragma once
#include "ui/tooltip.h"

// Shows what a card pack contains. This depends on the player's class (a rank that is reached by trophies).
class CardPackTooltip : public Tooltip {
 public:
  Ref<Grid> grid;
  Ref<SceneObject> Card_r, Card_sr, Card_ssr, Gold, TotalCard;
  Ref<Label> Card_r_Text, Card_sr_Text, Card_ssr_Text, Gold_Text, TotalCard_Text;
  Ref<SceneObject> EmptyCard;  // empty cell after Gold and TotalCard, so that three ratings start a new row
  Ref<Picture> bar;            // line between the two rows

  using Tooltip::SetToolTip;
  void SetToolTip(int itemID, Vector3 pos, SpriteAlignment pivot) override;
};
