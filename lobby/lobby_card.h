#pragma once
#include "battle_view/card.h"
#include "engine/widgets.h"

struct CardDataInfo;

// A card or emoticon of the deck editor. Normally, a drag scrolls the page. After the player has chosen "use" in the
// item's menu, a drag moves the item, so that the player can drop it on a slot.
class DeckItem : public Component, public engine::DragTarget, public engine::HoverTarget {
 public:
  Ref<Picture> BG;                // receives the touches
  Ref<SceneObject> SelectObjPos;  // where the deck editor opens the menu for this item
  Ref<Button> button;
  bool IsDragging = false;
  bool PossibleDrag = false;  // whether a drag moves the item instead of scrolling

  void OnBeginDrag(const engine::PointerEvent& event) override;
  void OnDrag(const engine::PointerEvent& event) override;
  void OnEndDrag(const engine::PointerEvent& event) override;

 protected:
  virtual void OnDropped() = 0;  // called when the player ends a drag that moved the item

 private:
  // Whether the current drag scrolls the page. If it moves the item instead, OnBeginDrag has made BG untouchable.
  bool IsScrolling() const { return BG->touchable; }
};

// A card of the deck editor, either in one of the eight slots of the deck or in the collection.
class LobbyCard : public DeckItem {
 public:
  Ref<::Card> card;
  Ref<Label> CardLevelText, CharacterName;
  Ref<Picture> CardCountGauge, CardCountGaugeComplete;
  Ref<Label> CardCountText;
  Shared<CardDataInfo> CardData;
  Ref<Button> GaugeButton;
  Ref<SceneObject> InfoBar;
  bool IsDeck = false;  // true for a slot of the deck, and for a card of the collection that is in the deck
  Ref<Picture> Cover;
  Ref<SceneObject> UseDeckCard, UpgradeIcon;  // UseDeckCard marks a card of the collection that is in the deck
  bool IsNonHaveCard = false;                 // a card of the collection that the player doesn't own
  Ref<SceneObject> NewMark;

  void SetCard(Shared<CardDataInfo> card_data);
  void DrawCard();
  void RefreshCard() { DrawCard(); }
  void UpdateCardNewMark(bool is_new);

  void OnEnter(const engine::PointerEvent& event) override;
  void OnExit(const engine::PointerEvent& event) override;

 private:
  void OnDropped() override;
};
