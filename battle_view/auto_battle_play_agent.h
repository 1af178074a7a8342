#pragma once
#include "engine/engine.h"
#include "protocol/enums.h"

class Slot;

// Plays for the player during the set-up phase of each round: buys, combines and places cards. It sends the same
// requests as a player, and waits for the server's answer before the next request.
class AutoBattlePlayAgent : public Component {
 public:
  Ref<RunningRoutine> run;   // the running routine AutoBattle(); empty if it is not running
  List<Ref<Slot>> AutoSlot;  // the slots of the hand
  int CurRound = -1;         // the last round in which the agent has played cards; -1: none
  // The cells where the player's characters stand now, in the order in which ArrangementPosition moves the characters.
  List<int> PositionList;
  List<int> PositionCompleteList;  // cells to which ArrangementPosition has already moved a character
  // The first and the last of the player's cells, beginning at the player's edge of the board. If the player is in the
  // north, the first cell has the higher index.
  int MyWorldSlotStartIndex = -1, MyWorldSlotEndIndex = -1;
  bool IsReverseUser = false;      // the player is in the north
  bool IsProcessAutoPlay = false;  // the current step of AutoBattle() has sent a request; a pause follows the step
  List<int> UsedUtilCardList;      // ids of the utility cards that were used in this round
  bool isCardCommnadWait = false;  // the server has not answered the last request yet
  bool isUpdateCard = false;       // a request has changed the cards, so the current step must check all cards again

  void OnStart() override;
  void OnFixedStep() override;
  void ResetAutoProcess();  // stops AutoBattle()
  void ResetCurrentRound() { CurRound = -1; }

 private:
  Routine AutoBattle();
  Routine ProcessConsumeSoulPoint();
  Routine Combine();
  Routine CombineSupportCard(Ref<Slot> hand_slot);
  Routine EmptySwap();
  Routine HighGradeSwap();
  Routine ArrangementPosition();
  Routine ProcessUtilCard();
  Routine ProcessTrapCard();
  Routine SupportCard();

  // These routines send a request, and end when the server has answered.
  Routine SendAndWait(Action<> request);
  Routine SwapCards(Ref<Slot> source, Ref<Slot> target);
  Routine CombineCards(Ref<Slot> source, Ref<Slot> target);
  Routine UseSupportCard(Ref<Slot> support, Ref<Slot> character);

  template <class Message>
  void WatchForAnswer();
  List<Ref<Slot>> MyCells() const;  // the player's cells, from the edge of the board towards the enemy
  int CheckIndex(int middle) const;
};
