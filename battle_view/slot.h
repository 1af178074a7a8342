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

// A slot for a card: in the hand, on the field, or for a drawn card that doesn't fit into the hand. It handles touches
// and shows effects on its card. CardDragManager decides what a drop does, and the server whether it succeeds.
class Slot : public Component, public engine::PointerTarget, public engine::DragTarget, public engine::HoverTarget {
 public:
  CardInfo m_CardInfo;
  std::map<int, CardInfo> SupportCard;  // support cards on the character, by card id
  Ref<Card> card;
  bool IsBattleSlot = false;  // on the field
  WorldSlotType BattleSlotType{};
  int SlotIndex = 0;                  // the slot's number in messages
  int lineIndex = 0;                  // row on the field, counted from the far end
  int index = -1;                     // its place in the hand before it was dragged away
  int NullCardIndexCheckReturn = -1;  // where in the hand a card will go that is on its way back from the field
  bool IsDragging = false;
  bool IsSlotPressed = false;
  float SlotPressedTime = 0;
  SlotState CurSlotState{};
  bool IsInPointer = false;
  bool IsCardDrop = false;  // a card is falling onto the slot
  float dropSpeed = 0.2f;   // seconds of the fall
  Curve DropCard;
  Ref<Picture> SlotEnableImage, SlotDisableImage, SlotPointerImage;
  Ref<SceneObject> DeckSlotCombineEffect, SupportEffectObject, CombineEnableEffectObject;
  Ref<Canvas> canvas;
  Ref<Rectangle> rectTransformCanvas, rectTransformWorldCanvas, rectTransform;
  Ref<engine::AudioSource> audio;

  // ---- its card ----
  void SetCardInfo(int iCardID, int iCardGrade, int iLevel, E_CARDTYPE eCardType);
  void ResetCardInfo();
  void RefreshCard(bool Production);
  void RefreshBuff();
  void AddSupportCard(const CardInfo& TempCardInfo);
  bool IsEnableAddSupportCard(int CardID, int CardGrade) const;
  bool IsEnemyBattleSlot() const { return BattleSlotType == WorldSlotType::Enemy; }
  bool IsMyBattleSlot() const { return BattleSlotType == WorldSlotType::Mine; }
  bool IsAllianceBattleSlot() const { return BattleSlotType == WorldSlotType::Alliance; }
  void SetSlotWaiting();
  void SetSlotDeck();
  void ReleaseCard();

  // ---- effects (slot_effects.cpp) ----
  void SetSlotEffect(SlotEffectType slotEffectType, Ref<Slot> ScrSlot);
  // Motions of a draw, which the caller joins into one sequence. `pos` is in screen coordinates.
  Motion& CreateCard(Vector2 pos, bool IsRoundRandomCardCreate);
  Motion& LostCard(Vector2 pos, bool Bonus = false);
  Motion& StayPos(bool IsRoundRandomCardCreate);
  void StopCardEtcEffect();

  // ---- touches ----
  void ShowCardInfoTooltip(bool bShow);
  void ResetPointerEffect();
  void ResetSlotPressedInfo();
  void RefreshSlotState(SlotState eState);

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
  std::optional<Vector3> stays_at_;  // where the card stays in the hand during a draw

  SlotState WantedState() const;
  bool ShowsSupports() const;
  void ScaleDragged(const engine::PointerEvent& event);
  void FlashCombined();
  Motion& Fall(Ref<Card> falling);
  void Drop(SlotEffectType kind);
  void Land(SlotEffectType kind);
  void Join(SlotEffectType kind, Ref<Slot> from);
  Motion& FlyToCentre(Vector2 pos);
};
