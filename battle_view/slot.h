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

// A place for a card: in the hand, on the field, or for a drawn card that finds no room. It takes touches and shows
// what happens to its card. What a drop means is decided by the CardDragManager, and how it ends by the server.
class Slot : public Component, public engine::PointerTarget, public engine::DragTarget, public engine::HoverTarget {
 public:
  CardInfo m_CardInfo;
  std::map<int, CardInfo> SupportCard;  // that lie on the character, by card id
  Ref<Card> card;
  bool IsBattleSlot = false;  // on the field
  WorldSlotType BattleSlotType{};
  int SlotIndex = 0;                  // as the server counts them
  int lineIndex = 0;                  // the row on the field, from the far end
  int index = -1;                     // its place in the hand before it was dragged away
  int NullCardIndexCheckReturn = -1;  // where the card goes that it was asked to take back from the field
  bool IsDragging = false;
  bool IsSlotPressed = false;
  float SlotPressedTime = 0;
  SlotState CurSlotState{};
  bool IsInPointer = false;
  bool IsCardDrop = false;  // a card falls onto it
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

  // ---- what is seen of it (slot_effects.cpp) ----
  void SetSlotEffect(SlotEffectType slotEffectType, Ref<Slot> ScrSlot);
  // Motions of a draw, to be joined by others. Points of the screen.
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
  std::optional<Vector3> stays_at_;  // in the hand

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
