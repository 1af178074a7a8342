#pragma once
#include "battle_view/card.h"
#include "engine/widgets.h"

struct CardDataInfo;

// A card or emoticon of the deck editor. Once it was chosen for use, the player can drag it to a new place. Before
// that, drags scroll the editor's page.
class DeckItem : public Component, public engine::DragTarget, public engine::HoverTarget {
 public:
  Ref<Picture> BG;                // receives the touches
  Ref<SceneObject> SelectObjPos;  // where the menu opens
  Ref<Button> button;
  bool IsDragging = false;
  bool PossibleDrag = false;  // chosen for use: drags move it

  void OnBeginDrag(const engine::PointerEvent& event) override;
  void OnDrag(const engine::PointerEvent& event) override;
  void OnEndDrag(const engine::PointerEvent& event) override;

 protected:
  virtual void OnDropped() = 0;
};

// A card of the deck editor: one of the eight of the deck, or one of the collection.
class LobbyCard : public DeckItem {
 public:
  Ref<::Card> card;
  Ref<Label> CardLevelText, CharacterName;
  Ref<Picture> CardCountGauge, CardCountGaugeComplete;
  Ref<Label> CardCountText;
  Shared<CardDataInfo> CardData;
  Ref<Button> GaugeButton;
  Ref<SceneObject> InfoBar;
  bool IsDeck = false;  // a place of the deck, or a card that is in the deck
  Ref<Picture> Cover;
  Ref<SceneObject> UseDeckCard, UpgradeIcon;
  bool IsNonHaveCard = false;
  Ref<SceneObject> NewMark;

  void SetCard(Shared<CardDataInfo> cardData);
  void DrawCard();
  void RefreshCard() { DrawCard(); }
  void UpdateCardNewMark(bool IsNew);

  void OnEnter(const engine::PointerEvent& event) override;
  void OnExit(const engine::PointerEvent& event) override;

 private:
  void OnDropped() override;
};
