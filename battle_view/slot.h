#pragma once
#include <map>
#include <optional>

#include "battle/card_info.h"
#include "engine/audio.h"
#include "engine/engine.h"
#include "engine/input.h"
#include "engine/motion.h"
#include "engine/widgets.h"

class Card;

enum class WorldSlotType { None, Enemy, Alliance, Mine };
enum class SlotState { None, Normal, Enable, Disable, Pointer };
enum class SlotEffectType { Move, Init, Combine, AddSupport, Reset, Monster, BossMonster };

// A place for a card in the hand or on the field. Handles touches, and shows effects on its card. CardDragManager
// decides what happens when a card is dropped.
class Slot : public Component, public engine::PointerTarget, public engine::DragTarget, public engine::HoverTarget {
 public:
  CardInfo m_CardInfo;
  std::map<int, CardInfo> SupportCard;  // support cards on the character, by card id
  Ref<Card> card;
  bool IsBattleSlot = false;  // the slot is on the field
  WorldSlotType BattleSlotType{};
  int SlotIndex = 0;  // the slot's number in messages to and from the server
  int lineIndex = 0;  // row on the field, counted from the northern player's edge
  int index = -1;     // the card's place in the hand before it was dragged away, or -1
  // While a card returns from the field to this slot: the place that the slot will get in the hand. Otherwise below 0.
  int NullCardIndexCheckReturn = -1;
  bool IsDragging = false;
  bool IsSlotPressed = false;
  float SlotPressedTime = 0;  // seconds since the press
  SlotState CurSlotState{};
  bool IsInPointer = false;  // the finger is over the slot; only set for slots on the field
  bool IsCardDrop = false;   // a card that was placed here is still falling
  float dropSpeed = 0.2f;    // how long the fall of a card takes, in seconds
  Curve DropCard;            // easing of the fall
  Ref<Picture> SlotEnableImage, SlotDisableImage, SlotPointerImage;
  Ref<SceneObject> DeckSlotCombineEffect, SupportEffectObject, CombineEnableEffectObject;
  Ref<Canvas> canvas;
  Ref<Rectangle> rectTransformCanvas, rectTransformWorldCanvas, rectTransform;
  Ref<engine::AudioSource> audio;

  // ---- the card ----
  void SetCardInfo(int card_id, int card_grade, int level, E_CARDTYPE card_type);
  void ResetCardInfo();
  // Shows the card of m_CardInfo. For a drawn card that doesn't fit into the hand, `lacks_room_in_hand` must be true:
  // the slot is then not added to the hand.
  void RefreshCard(bool lacks_room_in_hand);
  void RefreshBuff();                            // shows the icons of the support cards
  void AddSupportCard(const CardInfo& support);  // does nothing if IsEnableAddSupportCard returns false
  // Whether the character lacks this support card, or has it with a lower grade.
  bool IsEnableAddSupportCard(int card_id, int card_grade) const;
  bool IsEnemyBattleSlot() const { return BattleSlotType == WorldSlotType::Enemy; }
  bool IsMyBattleSlot() const { return BattleSlotType == WorldSlotType::Mine; }
  bool IsAllianceBattleSlot() const { return BattleSlotType == WorldSlotType::Alliance; }
  void SetSlotWaiting();  // removes the slot from the hand, because it is empty or its card is being moved
  void SetSlotDeck();     // adds the slot to the hand
  void ReleaseCard();     // returns a dragged card to its previous place in the hand

  // ---- effects (slot_effects.cpp) ----
  // source: the slot from which the added card comes; only needed for Combine and AddSupport
  void SetSlotEffect(SlotEffectType type, Ref<Slot> source);
  // When the player draws cards, CreateCard or LostCard is played for each new card, and StayPos for each old card.
  // centre: the place (in screen coordinates) where a new card waits before it flies into the hand or disappears.
  // waits_long_at_centre: true for the cards dealt at the start of a round, which wait twice as long as bought cards.
  Motion& CreateCard(Vector2 centre, bool waits_long_at_centre);  // a new card flies into the hand
  Motion& LostCard(Vector2 centre, bool /*Bonus*/ = false);       // a new card disappears, since the hand is full
  Motion& StayPos(bool waits_long_at_centre);  // an old card stays in its place until the new cards fly into the hand
  // Hides the marks which show that the card has support cards, or that it can be combined with the dragged card.
  void StopCardEtcEffect();

  // ---- touches ----
  void ShowCardInfoTooltip(bool is_shown);
  void ResetPointerEffect();
  void ResetSlotPressedInfo();
  void RefreshSlotState(SlotState state);

  void OnPress(const engine::PointerEvent& event) override;
  void OnBeginDrag(const engine::PointerEvent& event) override;
  void OnDrag(const engine::PointerEvent& event) override;
  void OnEndDrag(const engine::PointerEvent& event) override;
  void OnEnter(const engine::PointerEvent& event) override;
  void OnExit(const engine::PointerEvent& event) override;

  void OnStart() override;
  void OnFixedStep() override;
  void OnLayout() override;
  void OnHidden() override;

 private:
  float CardTop() const;  // y of the card's upper edge, in canvas coordinates
  SlotState WantedState() const;
  bool CanCombineWithDraggedCard() const;
  bool ShowsSupports() const;
  void ScaleDraggedCard(const engine::PointerEvent& event);
  void FlashCombined();
  Motion& FallMotion(Ref<Card> falling_card);
  void PlayDrop(SlotEffectType type);
  void FinishDrop(SlotEffectType type);
  void PlayCombine(SlotEffectType type, Ref<Slot> source);
  Motion& FlyToCentre(Vector2 centre);

  std::optional<Vector3> fixed_position_;  // set while StayPos keeps the card at this place in the hand
};
