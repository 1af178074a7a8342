#pragma once
#include "battle/card_info.h"
#include "engine/widgets.h"
#include "ui/tooltip.h"

class Slot;

// Draws a card, small in the hand or square on the field.
class Card : public Component {
 public:
  Ref<Picture> image, CardType, CardRatingBG, CardRating;
  List<Ref<Picture>> Starts;
  Ref<SceneObject> AllStar;  // instead of five stars
  Ref<Rectangle> rectTransform;
  std::string IconAtlas;            // folder of the pictures that supports have
  List<Ref<Picture>> BuffIconList;  // of the supports that lie on it
  Ref<SceneObject> ShinyComponent;  // over the frame of one that the dragged card can join

  void SetCard(const CardInfo& Info, bool isBattleSlot, bool isActive);
  void RefreshBuff(Ref<Slot> slot);
  void SetEnableCombineEffect(bool Enable);

  void OnCreated() override;
};

class CardClassTooltip : public Tooltip {
 public:
  Ref<Label> ClassName, ClassDesc;

  using Tooltip::SetToolTip;
  void SetToolTip(int CardClassType, Vector3 position, SpriteAlignment pivot) override;
};
