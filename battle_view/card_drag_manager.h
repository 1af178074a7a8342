#pragma once
#include "battle/card_info.h"
#include "engine/engine.h"
#include "engine/input.h"
#include "engine/widgets.h"

class Card;
class Slot;
class TrashCan;

// Knows the card that is being dragged, and decides what happens when it is dropped. The player, AutoBattlePlayAgent
// and the tutorial all play their cards through this class. Each action sends one request, and the answer updates the
// slots.
class CardDragManager : public Component {
 public:
  static constexpr int HandSize = 10;
  // Special values of NullCardIndex.
  static constexpr int NoGap = -10;   // the hand has no gap for a dragged card
  static constexpr int Outside = -1;  // a card is being dragged outside the hand

  Ref<Card> card;                    // the picture of the dragged card, below the finger
  Ref<Slot> CurSlot, PointingSlot;   // the slot from which the card is dragged; the slot below the finger
  Ref<::TrashCan> PointingTrashCan;  // empty while the finger is not over the trash can
  CardInfo CurCardInfo;
  std::string cardSound, CardCombineSound;  // sound assets
  List<Ref<Slot>> list;                     // the hand, from left to right
  Ref<Grid> gridLayoutGroup;                // lays out the hand
  Ref<Rectangle> gridRectTransform;
  Ref<SceneObject> waitingTransform;    // parent of the slots that have no card, or whose card is being moved
  Ref<SceneObject> productionCardSlot;  // parent of the slots for drawn cards that don't fit into the hand
  Ref<Picture> nullCard;                // the gap in the hand where the dragged card would go
  Ref<Label> CardCountText;
  Ref<::TrashCan> TrashCan;
  Ref<Rectangle> rectTransform;
  int NullCardIndex = NoGap;  // the gap's index in the hand, or a special value
  bool m_bPlayCardDestroyEffect = false;
  List<Ref<Picture>> buffList;   // icons of the support cards on the dragged card
  List<Vector2> CheckIndexList;  // the dragged trap's area: column and row offsets from its cell
  Vector2 nowPos;                // the trap's cell: column and row

  static Ref<CardDragManager> Instance();  // empty outside a battle

  // ---- the hand ----
  void OnCardPosReset();  // removes the gap
  void UpdateCard();
  int Index(const Slot& card) const;  // -1 if the card is not in the hand
  void OnEnter(Vector2 pos);          // the dragged card is over the hand: moves the gap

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
  // Ends the drag without an action. The card goes back to its place, unless `reset` is set and it came from the hand.
  void ReleaseCard(bool reset);
  void ResetCardUIEffect(bool bIsBattlePlay);
  bool PlayCardDestoryEffect() const { return m_bPlayCardDestroyEffect; }
  void PlayCardDestoryEffect(bool plays) { m_bPlayCardDestroyEffect = plays; }

  // ---- actions (card_drag_manager_actions.cpp) ----
  // The first four drag the card of `curSlot` to `pointSlot`. The others drop the card that is being dragged.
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
  int GapIndexFor(Vector2 pointer, int old_index) const;  // below 0: no gap
  void PointToSameCardInHand(Vector2 pointer);
  void DropFromField();
  void TakeBackToHand();
  void CombineOrRelease();
  void DropCharacter();
  void DropSupport();
  void DropUtil();
  void ReleaseWithMessage(const std::string& key, const std::string& fallback = "");
  const CardInfo& BeginDrag(Ref<Slot> from, Ref<Slot> to);
  void HideDraggedCard();
  void EndDrag();
  void SwapInTutorial();
  void CombineInTutorial();

  static inline Ref<CardDragManager> instance;
};
