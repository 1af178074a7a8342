#pragma once
#include "engine/engine.h"
#include "protocol/enums.h"

class Slot;

// Plays the set-up phase of each round for the player: buys, combines and places cards. It sends the same requests as
// the player would, and waits for the server's answer before the next request. It stops when the fight starts.
class AutoBattlePlayAgent : public Component {
 public:
  Ref<RunningRoutine> run;         // AutoBattle(), while it is running
  List<Ref<Slot>> AutoSlot;        // the slots of the hand
  int CurRound = -1;               // the last round in which the agent has played cards; -1: none
  List<int> PositionList;          // cells of the player's characters, in the order in which they get their final cell
  List<int> PositionCompleteList;  // final cells that are already taken
  // The player's first and last cell, in the order of MyCells().
  int MyWorldSlotStartIndex = -1, MyWorldSlotEndIndex = -1;
  bool IsReverseUser = false;      // the player is in the north, and has the cells with the highest indices
  bool IsProcessAutoPlay = false;  // the current step has sent a request
  List<int> UsedUtilCardList;      // ids of the utility cards that the agent has used in this set-up
  bool isCardCommnadWait = false;  // the server's answer has not arrived yet
  bool isUpdateCard = false;       // the current pass over the cards has sent a request

  void OnStart() override;
  void OnFixedStep() override;
  void ResetAutoProcess();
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

  // These send a request, and end when the server has answered.
  Routine SendAndWait(Action<> request);
  Routine SwapCards(Ref<Slot> source, Ref<Slot> target);
  Routine CombineCards(Ref<Slot> source, Ref<Slot> target);
  Routine UseSupportCard(Ref<Slot> support, Ref<Slot> character);

  template <class Message>
  void WatchForAnswer();
  List<Ref<Slot>> MyCells() const;  // the player's cells, from the player's edge of the board towards the enemy
  int CheckIndex(int middle) const;
};
