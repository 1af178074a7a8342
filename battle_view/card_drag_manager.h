#pragma once
#include "battle/card_info.h"
#include "engine/engine.h"
#include "engine/input.h"
#include "engine/widgets.h"

class Card;
class Slot;
class TrashCan;

// Keeps the card that is being dragged, and decides what happens when it is dropped. Usually, it sends a request to the
// server, whose answer then updates the slots. Auto-play and the tutorial also use this class to move cards.
class CardDragManager : public Component {
 public:
  static constexpr int HandSize = 10;
  // NullCardIndex is the index of the gap that the hand keeps for the dragged card. While there is no gap,
  // NullCardIndex has one of these values:
  static constexpr int NoGap = -10;       // no card is being dragged, or the drag has just begun
  static constexpr int OutsideHand = -1;  // a card is being dragged outside the hand

  Ref<Card> card;                    // the picture of the dragged card, which follows the finger
  Ref<Slot> CurSlot;                 // the slot from which the card is dragged; empty if no card is dragged
  Ref<Slot> PointingSlot;            // the slot under the finger, if the card can be dropped there
  Ref<::TrashCan> PointingTrashCan;  // empty while the finger is not over the trash can
  CardInfo CurCardInfo;
  // Slots whose cards can't be dragged until the server has answered. A slot is listed once for each missing answer.
  List<Ref<Slot>> SlotsAwaitingAnswer;
  std::string cardSound, CardCombineSound;  // sound assets
  List<Ref<Slot>> list;                     // the hand, from left to right
  Ref<Grid> gridLayoutGroup;                // lays out the hand
  Ref<Rectangle> gridRectTransform;
  Ref<SceneObject> waitingTransform;    // parent of the hand's slots that have no card, or whose card is being moved
  Ref<SceneObject> productionCardSlot;  // parent of the slots for drawn cards that don't fit into the hand
  Ref<Picture> nullCard;                // invisible; keeps a gap in the hand, where the dragged card would go
  Ref<Label> CardCountText;
  Ref<::TrashCan> TrashCan;
  Ref<Rectangle> rectTransform;
  int NullCardIndex = NoGap;              // the gap's index in the hand, or NoGap or OutsideHand
  bool m_bPlayCardDestroyEffect = false;  // true only while RemoveCard() is running
  List<Ref<Picture>> buffList;            // icons of the support cards on the dragged card
  List<Vector2> CheckIndexList;           // offsets, in columns and rows, from the dragged trap to the cells to mark
  Vector2 nowPos;                         // column and row of the cell over which the trap is dragged

  static Ref<CardDragManager> Instance();  // empty outside a battle

  // ---- the hand ----
  void OnCardPosReset();              // removes the gap from the hand
  void UpdateCard();                  // updates `list`, the width of the cards in the hand, and CardCountText
  int Index(const Slot& slot) const;  // -1 if the slot is not in the hand
  void OnEnter(Vector2 pos);          // moves the hand's gap to `pos`, where the dragged card is

  // ---- a drag ----
  void SelectCard(Ref<Slot> slot);              // begins the drag of this slot's card
  void SetBuff(Ref<Slot> slot);                 // shows the icons of this slot's support cards on the dragged card
  void SetTrapChecker(E_TARGETRANGETYPE type);  // sets CheckIndexList for a trap with this range
  void PointingCard(Ref<Slot> slot);            // sets PointingSlot, or empties it if the card can't be dropped there
  void TrashCanPointing(Ref<::TrashCan> trashCan) { PointingTrashCan = trashCan; }
  void DisplayTrapChecker(int cell);                  // marks the cells that the dragged trap would affect
  void DisplayCharacterAttackRangeChecker(int cell);  // marks the cells that the dragged character could attack
  void DisplayCheckerRemove();                        // removes these marks
  void DragEnd(const engine::PointerEvent& event);    // drops the card
  // Cancels the drag, and puts the card back.
  // keeps_cell_marks: leaves the marks on the cells as they are. In this case, only a card from the field is put back,
  // so pass false for a card from the hand.
  void ReleaseCard(bool keeps_cell_marks);
  // Cancels the tooltips that are about to open.
  // hides_card_marks: also hides the marks on the field's cards which show that a card has support cards, or that it
  // can be combined with the dragged card.
  void ResetCardUIEffect(bool hides_card_marks);
  // These two functions only return and set m_bPlayCardDestroyEffect.
  bool PlayCardDestoryEffect() const { return m_bPlayCardDestroyEffect; }
  void PlayCardDestoryEffect(bool is_playing) { m_bPlayCardDestroyEffect = is_playing; }

  // ---- actions (card_drag_manager_actions.cpp) ----
  // Each drops the card of `source` on `target`, as if the player had dragged it there.
  void SwapCard(Ref<Slot> source, Ref<Slot> target);
  void SupportCombine(Ref<Slot> source, Ref<Slot> target);
  void Combine(Ref<Slot> source, Ref<Slot> target);
  void SetTrap(Ref<Slot> source, Ref<Slot> target);
  // Each drops the dragged card on PointingSlot.
  void SwapCard(bool /*sound*/);  // the parameter has no effect
  void SupportCombine(const CardInfo& dragged);
  void Combine(const CardInfo& dragged);
  void SetTrap(const CardInfo& dragged);
  void SetUtilCard(const CardInfo& dragged);
  void RemoveCard();              // discards the dragged card, unless the player would have no character left
  void SendToServerCardDelete();  // discards the dragged card without this check
  bool CheckHaveCharacterCard() const;

  // ---- answers from the server ----
  void RemoveDroppedCard(const Slot& source);  // called when the server has answered the request about this slot
  void ForgetMissingAnswers();                 // an answer may have been lost because of an error

  void OnStart() override;

 private:
  // A copy of a card that the player has dropped. It stays where it is until the server answers. Otherwise the card
  // would vanish for this time.
  struct DroppedCard {
    Ref<Slot> source;
    Ref<SceneObject> picture;
  };

  int GapIndexFor(Vector2 pointer, int old_index) const;  // below 0: no gap
  bool CanDropOn(const Slot& slot) const;
  Ref<Slot> FindOverlappedEqualCard(Vector2 pointer) const;
  void DropFromField();
  void TakeBackToHand();
  void CombineOrRelease();
  void DropCharacter();
  void DropSupport();
  void DropUtil();
  void ReleaseWithMessage(const std::string& key, const std::string& fallback = "");
  void BeginDrag(Ref<Slot> source, Ref<Slot> target);
  void HideDraggedCard();
  void ClearDrag();
  void ClearDragUntilAnswer();
  void RefuseAnotherCharacter();
  void SwapInTutorial();
  void CombineInTutorial();

  List<DroppedCard> dropped_cards_;

  static inline Ref<CardDragManager> instance;
};
