#pragma once
#include "battle/card_info.h"
#include "engine/widgets.h"
#include "ui/tooltip.h"

class Slot;

// The picture of a card in the hand or on the field. Cards on the field have a different frame.
class Card : public Component {
 public:
  Ref<Picture> image, CardType, CardRatingBG, CardRating;
  List<Ref<Picture>> Starts;  // the stars that show the card's grade
  Ref<SceneObject> AllStar;   // shown instead of the stars if the card has the highest grade
  Ref<Rectangle> rectTransform;
  std::string IconAtlas;            // folder below Picture/ with the icons of support cards
  List<Ref<Picture>> BuffIconList;  // icons of the support cards that are attached to this card
  Ref<SceneObject> ShinyComponent;  // shown while this card can be combined with the dragged card

  void SetCard(const CardInfo& info, bool is_on_field, bool is_shown);
  void RefreshBuff(Ref<Slot> slot);
  void SetEnableCombineEffect(bool is_enabled);

  void OnCreated() override;
};

// Explains the class of a card.
class CardClassTooltip : public Tooltip {
 public:
  Ref<Label> ClassName, ClassDesc;

  using Tooltip::SetToolTip;
  void SetToolTip(int card_class_type, Vector3 position, SpriteAlignment pivot) override;
};
