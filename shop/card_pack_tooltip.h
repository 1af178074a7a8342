#pragma once
#include "ui/tooltip.h"

// Shows what a card pack contains for the player's class, which is a rank that depends on trophies.
class CardPackTooltip : public Tooltip {
 public:
  Ref<Grid> grid;
  Ref<SceneObject> Card_r, Card_sr, Card_ssr, Gold, TotalCard;
  Ref<Label> Card_r_Text, Card_sr_Text, Card_ssr_Text, Gold_Text, TotalCard_Text;
  Ref<SceneObject> EmptyCard;  // empty third cell of the first row, shown if the second row has three cells
  Ref<Picture> bar;            // line between the two rows

  using Tooltip::SetToolTip;
  void SetToolTip(int item_id, Vector3 pos, SpriteAlignment pivot) override;
};
