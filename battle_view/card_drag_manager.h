#pragma once
#include "battle/card_info.h"
#include "engine/engine.h"
#include "engine/input.h"
#include "engine/widgets.h"

class Card;
class Slot;
class TrashCan;

// Handles the dragging and dropping of cards. When a card is dropped, CardDragManager sends a request to the server,
// and the answer updates the slots. In the tutorial, which has no server, CardDragManager updates the slots itself.
// Auto-play also uses this class to place cards.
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
  // Slots for which a request is still unanswered. Their cards can't be dragged. A slot is listed once for each
  // unanswered request.
  List<Ref<Slot>> SlotsAwaitingAnswer;
  std::string cardSound, CardCombineSound;  // sound assets
  List<Ref<Slot>> list;                     // the slots of the cards in the hand, from left to right
  Ref<Grid> gridLayoutGroup;                // lays out the hand
  Ref<Rectangle> gridRectTransform;
  Ref<SceneObject> waitingTransform;    // parent of the hand's slots that have no card, or whose card is being moved
  Ref<SceneObject> productionCardSlot;  // parent of the slots for drawn cards that don't fit into the hand
  Ref<Picture> nullCard;                // invisible; keeps a gap in the hand, where the dragged card would go
  Ref<Label> CardCountText;
  Ref<::TrashCan> TrashCan;
  Ref<Rectangle> rectTransform;
  int NullCardIndex = NoGap;              // the gap's index in the hand, or NoGap or OutsideHand
  bool m_bPlayCardDestroyEffect = false;  // would prevent new drags, but is only true inside RemoveCard()
  List<Ref<Picture>> buffList;            // icons of the support cards on the dragged card
  List<Vector2> CheckIndexList;           // offsets, in columns and rows, from the dragged trap to the cells to mark
  Vector2 nowPos;                         // column and row of the cell over which the trap is dragged

  static Ref<CardDragManager> Instance();  // empty outside a battle

  // ---- the hand ----
  void OnCardPosReset();  // removes the gap from the hand
  void UpdateCard();      // updates `list`, CardCountText and the width of the cards after the hand has changed
  int Index(const Slot& slot) const;  // -1 if the slot is not in the hand
  void OnEnter(Vector2 pos);  // opens or moves the hand's gap for the dragged card; `pos` is the finger's position

  // ---- a drag ----
  void SelectCard(Ref<Slot> slot);              // begins the drag of this slot's card
  void SetBuff(Ref<Slot> slot);                 // shows the icons of this slot's support cards on the dragged card
  void SetTrapChecker(E_TARGETRANGETYPE type);  // sets CheckIndexList for a trap with this range
  void PointingCard(Ref<Slot> slot);            // sets PointingSlot, or empties it if the card can't be dropped there
  void TrashCanPointing(Ref<::TrashCan> trash_can) { PointingTrashCan = trash_can; }
  void DisplayTrapChecker(int cell);                  // marks the cells that the dragged trap would affect
  void DisplayCharacterAttackRangeChecker(int cell);  // marks the cells that the dragged character could attack
  void DisplayCheckerRemove();                        // removes these marks
  void DragEnd(const engine::PointerEvent& event);    // drops the card
  // Cancels the drag, and puts the card back. If `keeps_cell_marks` is true, the marks on the cells stay.
  void ReleaseCard(bool keeps_cell_marks);
  // Cancels the tooltips that are about to open. If `hides_card_marks` is true, also hides two marks on the field's
  // cards: "has support cards", and "can be combined with the dragged card".
  void ResetCardUIEffect(bool hides_card_marks);
  bool PlayCardDestoryEffect() const { return m_bPlayCardDestroyEffect; }
  void PlayCardDestoryEffect(bool is_playing) { m_bPlayCardDestroyEffect = is_playing; }

  // ---- actions (card_drag_manager_actions.cpp) ----
  // These four functions drop the card of `source` on `target`, as if the player had dragged it there.
  void SwapCard(Ref<Slot> source, Ref<Slot> target);
  void SupportCombine(Ref<Slot> source, Ref<Slot> target);
  void Combine(Ref<Slot> source, Ref<Slot> target);
  void SetTrap(Ref<Slot> source, Ref<Slot> target);

  // These five functions drop the dragged card on PointingSlot.
  void SwapCard(bool /*unused*/);
  void SupportCombine(const CardInfo& dragged);
  void Combine(const CardInfo& dragged);
  void SetTrap(const CardInfo& dragged);
  void SetUtilCard(const CardInfo& dragged);

  void RemoveCard();              // discards the dragged card, unless the player would have no character left
  void SendToServerCardDelete();  // discards the dragged card, even if it is the player's last character
  bool CheckHaveCharacterCard() const;

  // ---- answers from the server ----
  // Removes the picture of the dropped card that came from `source`, if there is such a picture. Called when the server
  // has answered.
  void RemoveDroppedCardPicture(const Slot& source);
  // Empties SlotsAwaitingAnswer, so that the player can drag all cards again. Called when the set-up of a round begins,
  // in case the server has not answered a request because of an error.
  void StopAwaitingAnswers();

  void OnStart() override;

 private:
  // The picture of a card that the player has dropped. It stays at the place of the drop until the server answers, so
  // that the card doesn't vanish in the meantime.
  struct DroppedCard {
    Ref<Slot> source;
    Ref<SceneObject> picture;
  };

  int GapIndexFor(Vector2 pointer, int old_index) const;  // -1 if the hand needs no gap
  bool CanDropOn(const Slot& slot) const;
  Ref<Slot> FindOverlappedEqualCard(Vector2 pointer) const;
  void DropFromField();
  void TakeBackToHand();
  void CombineOrRelease();
  void DropCharacter();
  void DropSupport();
  void DropUtil();
  void ReleaseWithMessage(const std::string& text_key);
  void BeginDrag(Ref<Slot> source, Ref<Slot> target);
  void HideDraggedCard();
  void ClearDrag();
  void ClearDragAndShowDroppedCard();
  void RefuseAnotherCharacter();
  void SwapInTutorial();
  void CombineInTutorial();

  List<DroppedCard> dropped_cards_;

  static inline Ref<CardDragManager> instance;
};
