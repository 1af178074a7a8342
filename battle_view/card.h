#pragma once
#include "battle/card_info.h"
#include "engine/widgets.h"
#include "ui/tooltip.h"

class Slot;

// The picture of a card in the hand or, with another frame, on the field.
class Card : public Component {
 public:
  Ref<Picture> image, CardType, CardRatingBG, CardRating;
  List<Ref<Picture>> Starts;
  Ref<SceneObject> AllStar;  // shown instead of five stars
  Ref<Rectangle> rectTransform;
  std::string IconAtlas;            // folder of the icons of support cards
  List<Ref<Picture>> BuffIconList;  // icons of the support cards on this card
  Ref<SceneObject> ShinyComponent;  // shines over a card that can be combined with the dragged one

  void SetCard(const CardInfo& Info, bool isBattleSlot, bool isActive);
  void RefreshBuff(Ref<Slot> slot);
  void SetEnableCombineEffect(bool Enable);

  void OnCreated() override;
};

// Explains the class of a card.
class CardClassTooltip : public Tooltip {
 public:
  Ref<Label> ClassName, ClassDesc;

  using Tooltip::SetToolTip;
  void SetToolTip(int CardClassType, Vector3 position, SpriteAlignment pivot) override;
};
