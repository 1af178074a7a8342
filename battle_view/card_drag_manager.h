#pragma once
#include "battle/card_info.h"
#include "engine/engine.h"
#include "engine/input.h"
#include "engine/widgets.h"

class Card;
class Slot;
class TrashCan;

// Keeps the card that is being dragged, and decides what happens when it is dropped. The player, AutoBattlePlayAgent
// and the tutorial all play their cards through this class. Each action sends one request to the server, whose answer
// updates the slots.
class CardDragManager : public Component {
 public:
  static constexpr int HandSize = 10;
  // Special values of NullCardIndex.
  static constexpr int NoGap = -10;       // the hand has no gap for a dragged card
  static constexpr int OutsideHand = -1;  // a card is being dragged outside the hand

  Ref<Card> card;                    // the picture of the dragged card, below the finger
  Ref<Slot> CurSlot, PointingSlot;   // the slot from which the card is dragged; the slot below the finger
  Ref<::TrashCan> PointingTrashCan;  // empty while the finger is not over the trash can
  CardInfo CurCardInfo;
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
  int NullCardIndex = NoGap;              // the gap's index in the hand, or a special value
  bool m_bPlayCardDestroyEffect = false;  // the dragged card is being discarded
  List<Ref<Picture>> buffList;            // icons of the support cards on the dragged card
  List<Vector2> CheckIndexList;           // the dragged trap's area: column and row offsets from its cell
  Vector2 nowPos;                         // the trap's cell: column and row

  static Ref<CardDragManager> Instance();  // empty outside a battle

  // ---- the hand ----
  void OnCardPosReset();              // removes the gap
  void UpdateCard();                  // updates `list`, the width of the cards in the hand, and CardCountText
  int Index(const Slot& slot) const;  // -1 if the slot is not in the hand
  void OnEnter(Vector2 pos);          // moves the gap to the dragged card, which is over the hand

  // ---- a drag ----
  void SelectCard(Ref<Slot> slot);              // begins the drag of this slot's card
  void SetBuff(Ref<Slot> slot);                 // copies the icons of the support cards from this slot's card
  void SetTrapChecker(E_TARGETRANGETYPE type);  // sets CheckIndexList
  void PointingCard(Ref<Slot> slot);  // sets PointingSlot, unless the dragged card can't be dropped on this slot
  void TrashCanPointing(Ref<::TrashCan> trashCan) { PointingTrashCan = trashCan; }
  void DisplayTrapChecker(int cell);                  // marks the area of the dragged trap
  void DisplayCharacterAttackRangeChecker(int cell);  // marks the cells that the dragged character could attack
  void DisplayCheckerRemove();                        // removes these marks
  void DragEnd(const engine::PointerEvent& event);    // drops the card
  // Ends the drag without an action, and puts the card back. If `reset` is set, the marks on the field stay, and a card
  // from the hand is not put back.
  void ReleaseCard(bool reset);
  // Cancels the tooltips that the pressed cards would open. fight_begins: also hides the marks on the field's cards.
  void ResetCardUIEffect(bool fight_begins);
  bool PlayCardDestoryEffect() const { return m_bPlayCardDestroyEffect; }
  void PlayCardDestoryEffect(bool is_playing) { m_bPlayCardDestroyEffect = is_playing; }

  // ---- actions (card_drag_manager_actions.cpp) ----
  // Each drops the card of `source` on `target`, as if the player had dragged it there.
  void SwapCard(Ref<Slot> source, Ref<Slot> target);
  void SupportCombine(Ref<Slot> source, Ref<Slot> target);
  void Combine(Ref<Slot> source, Ref<Slot> target);
  void SetTrap(Ref<Slot> source, Ref<Slot> target);
  // Each drops the dragged card on PointingSlot.
  void SwapCard(bool /*sound*/);
  void SupportCombine(const CardInfo& dragged);
  void Combine(const CardInfo& dragged);
  void SetTrap(const CardInfo& dragged);
  void SetUtilCard(const CardInfo& dragged);
  void RemoveCard();  // discards the dragged card, unless the player has no other character
  void SendToServerCardDelete();
  bool CheckHaveCharacterCard() const;

  void OnStart() override;

 private:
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
  void RefuseAnotherCharacter();
  void SwapInTutorial();
  void CombineInTutorial();

  static inline Ref<CardDragManager> instance;
};
