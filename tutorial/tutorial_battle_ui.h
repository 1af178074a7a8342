#pragma once
#include "core/tween.h"
#include "tutorial/tutorial_page.h"

class BattleUI;
class Slot;
struct BattleUserInfo;
struct UserRoundResultInfo;

// The tutorial's page over the screen of a battle. In the player's first battle, this page controls the whole battle.
// In the practice match, which TutorialAgent controls, this page only gives hints.
class TutorialBattleUI : public TutorialPage {
 public:
  enum class eTutorialMaze { None, Step_1, Step_2, Step_3, Step_4, Step_5 };

  eTutorialMaze curTutorialStep{};       // the round of the first battle; None in the practice match
  bool Combine = false;                  // whether the player may already combine cards in the first battle
  bool Next = false;                     // whether the cards that DealAndSay deals have reached the hand
  Ref<SceneObject> FingerTargetAndDrag;  // a finger that shows where to drag a card
  Ref<TweenPosition> targetMove;         // moves FingerTargetAndDrag
  Ref<Picture> UITargetTingImage_sub;    // frames a second object, such as the cell to which a card must be dragged
  Ref<Picture> UITargetBtnImage;         // a frame that the player can press, shown around the gauge of soul points
  Ref<BattleUI> battleui;

  void OnStart() override;
  void OnFixedStep() override;

  void NextStep();
  void OnTutorialSkilPopup();  // opens or closes the popup that asks whether to skip the tutorial
  void OnClickTutorialSkip();
  void OnClickClose(Action<> callback = nullptr) override;

  // ---- the first battle, round by round (first_battle.cpp) ----
  Routine Step_1();
  Routine Step_2();
  Routine Step_3();
  Motion& CardDraw_1();
  Motion& CardDraw_2();
  Motion& CardDraw_3();
  Motion& CardDraw_4();
  void CreateCharacter(
      int cell, int unit_id, int card_id, int grade, int level, bool is_monster, Ref<Slot> slot_with_supports);

  // ---- hints in the practice match (tutorial_match_hints.cpp) ----
  Routine PVP();
  Routine PVPSoulPoint();
  Routine PVP3Round();
  Routine CheckSoulPoint();
  Routine ViewSoulPointTutorial();

  // ---- routines in which a finger shows how to drag a card, until the player has done so ----
  // `from_index` is a slot on the field if `is_from_field` is true, and a slot in the hand otherwise. In the same way,
  // `is_to_field` tells the meaning of `to_index`.
  Routine DragCard(bool is_from_field, int from_index, bool is_to_field, int to_index);
  Routine DeleteDrag(bool is_from_field, int from_index);  // the card is dragged to the trash can
  Routine DragToField(int hand_index, int cell) {
    return DragCard(/*is_from_field=*/false, hand_index, /*is_to_field=*/true, cell);
  }

 private:
  struct DealtCard {
    int hand_index, card_id;
  };
  struct Fighter {
    int cell, unit_id, card_id, grade = 1;
  };

  bool IsPracticeMatch() const { return curTutorialStep == eTutorialMaze::None; }
  Routine ShowHint(std::string key);
  Routine ExplainObject(Ref<SceneObject> target, List<std::string> keys);
  Routine TeachPlacement(int hand_index, int cell, List<std::string> keys);
  Routine TeachCombining();
  Routine TeachBuyingCards();
  Routine TeachDiscarding();
  Routine TeachSoulCharge();
  bool HasStartedTask() const override;

  Ref<Slot> HandSlot(int index) const;
  Ref<Slot> FieldSlot(int cell) const;
  void AttachFrame(Ref<Picture> frame, SceneObject& target) const;
  void ShowFrameOnPage(const Ref<Picture>& frame, SceneObject& target);
  void PointAt(SceneObject& target);
  Vector3 PositionOnPage(const SceneObject& target) const;
  void ShowDrag(const Ref<Slot>& from, const SceneObject& to);
  void HideGuidance();
  void SetTouchable(const Ref<Slot>& slot, bool touchable) const;
  void DisableAllSlots() const;
  // Replaces the action of the button: a press then only sets bClickAction, for which the tutorial waits.
  void WatchForPress(const Ref<Picture>& button);

  Motion& DealCards(std::initializer_list<DealtCard> cards);
  Routine DealAndSay(Motion& (TutorialBattleUI::*draw)(), List<std::string> keys, int touchable_slot = -1);
  void AddSoulPoint(int points, int charge_count = 0);  // adds soul points, and replaces the number of soul charges
  void PlaceFighters(const List<Fighter>& monsters, const List<Fighter>& own_units);
  void ShowMonsterCards(const List<Fighter>& monsters);
  void ClearBoard();
  Routine Fight(int enemy_hand_card_count, UserRoundResultInfo my_result, UserRoundResultInfo enemy_result,
      bool uses_soul_charges, float seconds_for_result);
  void HighlightSoulGem();  // frames the gem that lights up when the player buys the first soul charge
  void ShowResult();

  int perfect_round_count_ = 0;
};
