#pragma once
// Small widgets that show cards and what they do.
#include "battle_view/card.h"
#include "engine/motion.h"
#include "engine/toggle.h"
#include "engine/widgets.h"
#include "ui/tooltip.h"

// Describes what a card's skill does at its current level.
class CardTooltip : public Tooltip {
 public:
  Ref<Label> cardName, cardDec;
  Ref<Picture> cardGrade, cardType;

  using Tooltip::SetToolTip;
  void SetToolTip(int id, Vector3 pos, SpriteAlignment _tooltipPivot) override;
};

// The pages of a card's description. After a drag, the view moves on to the nearest page; a flick turns one page.
class CardInfoPopupSwipe : public Component, public engine::DragTarget {
 public:
  float animationDuration = 0.3f;
  float key1InTangent = 0.1f, key1OutTangent = 0.1f, key2InTangent = 0, key2OutTangent = 0;
  List<Ref<Toggle>> toggles;  // one per page
  bool isAnimating = false;
  Vector2 initialPosition, destPosition;  // of the content, while it moves to a page
  Curve animationCurve;
  int prevPageIndex = 0;
  Vector2 currentViewRect;  // the size for which the pages were last arranged

  void SetCurrentPage(int index);
  void UpdateView();

  void OnBeginDrag(const engine::PointerEvent& event) override;
  void OnDrag(const engine::PointerEvent& event) override;
  void OnEndDrag(const engine::PointerEvent& event) override;
  void OnCreated() override;
  void OnStart() override { SetCurrentPage(0); }
  void OnFrame() override;
  void OnLateFrame() override;

 private:
  Vector2 last_movement_;
  Ref<ScrollView> view_;
  Ref<Grid> pages_;
};

// One bonus in the card's description.
struct CardInfoStatusIcon {
  Ref<Picture> icon;
  Ref<Label> Name, Value, NextValue;
  Ref<SceneObject> obj;
};

class CardEffectItem : public Component {
 public:
  Ref<Label> Name, GradeEffectValue, LevelEffectValue;
  Ref<Picture> BackBG;

  void SetEffectItem(
      const std::string& name, const std::string& value1, const std::string& value2, bool value1CheckColor);
  void OnCreated() override;
};

class CardSupportItem : public Component {
 public:
  Ref<Card> card;
  Ref<Label> name;

  void SetItem(const CardInfo& info);
};
