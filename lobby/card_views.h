#pragma once
// Widgets that describe cards and their effects.
#include "battle_view/card.h"
#include "engine/motion.h"
#include "engine/toggle.h"
#include "engine/widgets.h"
#include "ui/tooltip.h"

// Describes a card's skill at the card's current level.
class CardTooltip : public Tooltip {
 public:
  Ref<Label> cardName, cardDec;
  Ref<Picture> cardGrade, cardType;

  using Tooltip::SetToolTip;
  void SetToolTip(int id, Vector3 pos, SpriteAlignment tooltip_pivot) override;
};

// Shows the pages of a card's description side by side. The player drags the view to another page. Not used at
// present: no JSON template contains this component.
class CardInfoPopupSwipe : public Component, public engine::DragTarget {
 public:
  float animationDuration = 0.3f;
  // Tangents of the curve that moves the view to a page: key1 is the start of the curve, key2 is its end.
  float key1InTangent = 0.1f, key1OutTangent = 0.1f, key2InTangent = 0, key2OutTangent = 0;
  List<Ref<Toggle>> toggles;  // one per page
  bool isAnimating = false;
  Vector2 initialPosition, destPosition;  // start and end of the current movement to a page
  Curve animationCurve;
  int prevPageIndex = 0;    // index of the page to which the previous drag moved the view
  Vector2 currentViewRect;  // size of the view when the pages were last arranged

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
  void StartMoveToPage(int index, float page_distance);

  Vector2 last_movement_;  // how far the pointer moved in the last step of the drag, in pixels
  Ref<ScrollView> view_;
  Ref<Grid> pages_;
};

// The widgets that show one bonus in a card's description.
struct CardInfoStatusIcon {
  Ref<Picture> icon;
  Ref<Label> Name, Value;
  Ref<Label> NextValue;  // what the next level adds to the bonus
  Ref<SceneObject> obj;
};

// A row that shows an effect of a card: its name, its value for the card's grade, and its value for the card's level.
// Not used at present: no JSON template contains this component.
class CardEffectItem : public Component {
 public:
  Ref<Label> Name, GradeEffectValue, LevelEffectValue;
  Ref<Picture> BackBG;

  void SetEffectItem(const std::string& name, const std::string& grade_value, const std::string& level_value,
      bool is_grade_value_orange);
  void OnCreated() override;
};

// A row with the picture and the name of a support card. Not used at present: no JSON template contains this component.
class CardSupportItem : public Component {
 public:
  Ref<Card> card;
  Ref<Label> name;

  void SetItem(const CardInfo& info);
};
