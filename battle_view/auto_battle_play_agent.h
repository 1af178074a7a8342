#pragma once
#include "engine/engine.h"
#include "protocol/enums.h"

class Slot;

// Plays the set-up of each round for the player, through the player's own requests: one at a time, and the next only
// when the server has answered. The fight's beginning stops it.
class AutoBattlePlayAgent : public Component {
 public:
  Ref<Running> run;                // of this set-up
  List<Ref<Slot>> AutoSlot;        // the hand
  int CurRound = -1;               // that it played last
  List<int> PositionList;          // cells of its characters, in the order in which they choose
  List<int> PositionCompleteList;  // those that are taken
  int MyWorldSlotStartIndex = -1, MyWorldSlotEndIndex = -1;  // its own cells, as it goes through them
  bool IsReverseUser = false;                                // it sits in the north, and counts down
  bool IsProcessAutoPlay = false;                            // this step has sent something
  List<int> UsedUtilCardList;
  bool isCardCommnadWait = false;  // for an answer
  bool isUpdateCard = false;       // this pass has sent something

  void OnStart() override;
  void OnFixedStep() override;
  void ResetAutoProcess();
  void ResetCurrentRound() { CurRound = -1; }

 private:
  Routine AutoBattle();
  Routine ProcessConsumeSoulPoint();
  Routine Combine();
  Routine CombineSupportCard(Ref<Slot> card);
  Routine EmptySwap();
  Routine HighGradeSwap();
  Routine ArrangementPosition();
  Routine ProcessUtilCard();
  Routine ProcessTrapCard();
  Routine SupportCard();

  // Each ends with the server's answer.
  Routine Ask(Action<> request);
  Routine Swap(Ref<Slot> source, Ref<Slot> target);
  Routine CombineInto(Ref<Slot> source, Ref<Slot> target);
  Routine Support(Ref<Slot> source, Ref<Slot> target);
  template <class Message>
  void Hear();

  List<Ref<Slot>> OwnCells() const;
  int CheckIndex(int middle) const;
};
