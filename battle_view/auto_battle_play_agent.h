#pragma once
#include "engine/engine.h"
#include "protocol/enums.h"

class Slot;

// Plays the set-up of each round for the player. It sends the same requests as the player would, and waits for the
// server's answer before the next one. The start of the fight stops it.
class AutoBattlePlayAgent : public Component {
 public:
  Ref<Running> run;                // AutoBattle() for the current set-up
  List<Ref<Slot>> AutoSlot;        // the slots of the hand
  int CurRound = -1;               // the last round that it played
  List<int> PositionList;          // cells of the player's characters, in the order in which they are placed
  List<int> PositionCompleteList;  // cells whose character is already in its place
  int MyWorldSlotStartIndex = -1, MyWorldSlotEndIndex = -1;  // the player's cells, in the order of OwnCells()
  bool IsReverseUser = false;                                // the player is in the north: cells are counted backwards
  bool IsProcessAutoPlay = false;                            // the current step has sent a request
  List<int> UsedUtilCardList;
  bool isCardCommnadWait = false;  // waiting for an answer
  bool isUpdateCard = false;       // the current pass over the cards has sent a request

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

  // Each sends a request, and ends when the server has answered.
  Routine Ask(Action<> request);
  Routine Swap(Ref<Slot> source, Ref<Slot> target);
  Routine CombineInto(Ref<Slot> source, Ref<Slot> target);
  Routine Support(Ref<Slot> source, Ref<Slot> target);
  template <class Message>
  void Hear();

  List<Ref<Slot>> OwnCells() const;
  int CheckIndex(int middle) const;
};
