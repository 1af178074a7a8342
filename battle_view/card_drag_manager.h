#pragma once
#include "battle/card_info.h"
#include "engine/engine.h"
#include "engine/input.h"
#include "engine/widgets.h"

class Card;
class Slot;
class TrashCan;

// Holds the card that is being dragged, and decides what its drop means. Players, the auto-play agent and the tutorial
// act through it. Each action is one request; the answer redraws the slots.
class CardDragManager : public Component {
 public:
  static constexpr int HandSize = 10;
  static constexpr int Parked = -10, Outside = -1;  // special values of NullCardIndex

  Ref<Card> card;                   // follows the finger
  Ref<Slot> CurSlot, PointingSlot;  // where the card comes from; the slot below it
  Ref<::TrashCan> PointingTrashCan;
  CardInfo CurCardInfo;
  std::string cardSound, CardCombineSound;  // sound assets
  List<Ref<Slot>> list;                     // the hand, from left to right
  Ref<Grid> gridLayoutGroup;                // lays out the hand
  Ref<Rectangle> gridRectTransform;
  Ref<SceneObject> waitingTransform;    // parent of the slots that are not in the hand
  Ref<SceneObject> productionCardSlot;  // parent of the slots for lost cards
  Ref<Picture> nullCard;                // the gap in the hand where the card would go
  Ref<Label> CardCountText;
  Ref<::TrashCan> TrashCan;
  Ref<Rectangle> rectTransform;
  int NullCardIndex = Parked;  // the gap's index in the hand, or Parked or Outside
  bool m_bPlayCardDestroyEffect = false;
  List<Ref<Picture>> buffList;
  List<Vector2> CheckIndexList;  // the dragged trap's area: column and row offsets from its cell
  Vector2 nowPos;

  static Ref<CardDragManager> Instance();  // empty outside a battle

  // ---- the hand ----
  void OnCardPosReset();
  void UpdateCard();
  int Index(const Slot& card) const;  // -1 if the card is not in the hand
  void OnEnter(Vector2 pos);

  // ---- a drag ----
  void SelectCard(Ref<Slot> slot);
  void SetBuff(Ref<Slot> slot);
  void SetTrapChecker(E_TARGETRANGETYPE type);
  void PointingCard(Ref<Slot> slot);
  void TrashCanPointing(Ref<::TrashCan> trashCan) { PointingTrashCan = trashCan; }
  void DisplayTrapChecker(int posIndex);
  void DisplayCharacterAttackRangeChecker(int PositionIndex);
  void DisplayCheckerRemove();
  void DragEnd(const engine::PointerEvent& eventData);
  void ReleaseCard(bool reset);
  void ResetCardUIEffect(bool bIsBattlePlay);
  bool PlayCardDestoryEffect() const { return m_bPlayCardDestroyEffect; }
  void PlayCardDestoryEffect(bool plays) { m_bPlayCardDestroyEffect = plays; }

  // ---- actions (card_drag_manager_actions.cpp) ----
  void SwapCard(Ref<Slot> curSlot, Ref<Slot> pointSlot);
  void SupportCombine(Ref<Slot> curSlot, Ref<Slot> pointSlot);
  void Combine(Ref<Slot> curSlot, Ref<Slot> pointSlot);
  void SetTrap(Ref<Slot> curSlot, Ref<Slot> pointSlot);
  void SwapCard(bool sound);
  void SupportCombine(const CardInfo& TempCardInfo);
  void Combine(const CardInfo& TempCardInfo);
  void SetTrap(const CardInfo& TempCardInfo);
  void SetUtilCard(const CardInfo& TempCardInfo);
  void RemoveCard();
  void SendToServerCardDelete();
  bool CheckHaveCharacterCard() const;

  void OnStart() override;

 private:
  int GapPlace(Vector2 pos, int before) const;  // below 0: no gap
  void FindLikeCard(Vector2 pointer);
  void DropFromField();
  void TakeBack();
  void CombineOrRelease();
  void DropCharacter();
  void DropSupport();
  void DropUtil();
  void Refuse(const std::string& key, const std::string& fallback = "");
  const CardInfo& Take(Ref<Slot> from, Ref<Slot> to);
  void HideSource();
  void EndDrag();
  void SwapInTutorial();
  void CombineInTutorial();

  static inline Ref<CardDragManager> instance;
};
