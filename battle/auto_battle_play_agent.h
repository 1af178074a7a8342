#pragma once
#include "engine/engine.h"
#include "protocol/enums.h"

class Slot;

// Plays the set-up of each round for the player, through the player's own requests: one at a time, and the next only
// when the server has answered. The fight's beginning stops it.
class AutoBattlePlayAgent : public Component {
 public:
  Ref<Running> run;       // of this set-up
  List<Ref<Slot>> AutoSlot;  // the hand
  int CurRound = -1;         // that it played last
  // While it arranges: the cells of its characters in the order in which they choose, and those that are taken.
  List<int> PositionList, PositionCompleteList;
  int MyWorldSlotStartIndex = -1, MyWorldSlotEndIndex = -1;  // its cells, in the order in which it looks at them
  bool IsReverseUser = false;                                // it sits in the north, and counts down
  bool IsProcessAutoPlay = false;                            // this step has sent something
  List<int> UsedUtilCardList;
  bool isCardCommnadWait = false;  // for an answer
  bool isUpdateCard = false;       // this pass has sent something

  void OnStart() override;
  void OnFixedStep() override;
  void OnDestroyed() override;
  void ResetAutoProcess();
  void ResetCurrentRound() { CurRound = -1; }

 private:
  Routine AutoBattle();
  Routine ProcessConsumeSoulPoint();
  Routine Combine();
  Routine CombinCard(int i);
  Routine CombinBattleSlotCard(int iStartIndex, int iEndIndex);
  Routine CombineSupportCard(int i);
  Routine EmptySwap();
  Routine SwapCard(int i);
  Routine HighGradeSwap();
  Routine ArrangementPosition();
  Routine ProcessUtilCard();
  Routine UseUtilCard(int i);
  Routine ProcessTrapCard();
  Routine UseTrapCard(int i);
  Routine SupportCard();
  Routine UseSupportCard(int i);
  Routine WaitCommand();
  Routine WaitCardCreateEffectComplete();
};
