#pragma once
#include "core/tween.h"
#include "tutorial/tutorial_page.h"

class BattleUI;
class Slot;
struct BattleUserInfo;
struct UserRoundResultInfo;

// A page over the screen of a tutorial battle. In the player's first battle it deals fixed cards, shows where to place
// them, and starts the fights. In the tutorial's match it only gives hints.
class TutorialBattleUI : public TutorialPage {
 public:
  enum class eTutorialMaze { None, Step_1, Step_2, Step_3, Step_4, Step_5 };

  eTutorialMaze curTutorialStep{};
  bool Combine = false;  // the player may combine cards now
  bool Next = false;     // the dealt cards have reached the hand
  Ref<SceneObject> FingerTargetAndDrag;
  Ref<TweenPosition> targetMove;       // moves the finger that shows a drag
  Ref<Picture> UITargetTingImage_sub;  // the frame around the drag's target
  Ref<Picture> UITargetBtnImage;       // the frame around the soul gauge, which can be pressed
  Ref<BattleUI> battleui;

  void OnStart() override;
  void OnFixedStep() override;

  void NextStep();
  void OnTutorialSkilPopup();
  void OnClickTutorialSkip();
  void OnClickClose(Action<> CallBack = nullptr) override;

  // ---- the first battle, round by round (first_battle.cpp) ----
  Routine Step_1();
  Routine Step_2();
  Routine Step_3();
  Motion& CardDraw_1();
  Motion& CardDraw_2();
  Motion& CardDraw_3();
  Motion& CardDraw_4();
  void CreateCharacter(
      int positionIndex, int CharacterBattleID, int cardID, int Grade, int Level, bool IsMonster, Ref<Slot> cardSlot);

  // ---- hints in the match (tutorial_match_hints.cpp) ----
  Routine PVP();
  Routine PVPSoulPoint();
  Routine PVP3Round();
  Routine CheckSoulPoint();
  Routine ViewSoulPointTutorial();

  // ---- teaching ----
  Routine DragCard(bool isBattleSelect, int Select, bool isBattleTarget, int Target);
  Routine DeleteDrag(bool isBattleSelect, int Select);

 private:
  struct DealtCard {
    int hand, id;  // the slot of the hand, and the card's ID
  };
  struct Fighter {
    int cell, id, card, grade = 1;  // `id` is the unit's number in the battle, `card` the card's ID
  };

  Routine ShowHint(std::string key);
  Routine ExplainObject(Ref<SceneObject> target, List<std::string> keys);
  Routine TeachPlacement(int hand, int cell, List<std::string> keys);
  bool HasStartedTask() const override;

  Ref<Slot> SlotAt(bool field, int index) const;
  void Highlight(Ref<Picture> frame, const SceneObject& target) const;
  void HighlightFromPage(const Ref<Picture>& frame, const SceneObject& target);
  void PointAt(const SceneObject& target);
  Vector3 PositionOnPage(const SceneObject& target) const;  // in the battle's safe area
  void ShowDrag(const Ref<Slot>& from, const SceneObject& to);
  void HideGuidance();
  void SetTouchable(const Ref<Slot>& slot, bool touchable) const;
  void DisableAllSlots() const;
  void DetectPress(const Ref<Picture>& button);  // replaces what the button does: a press sets bClickAction

  Motion& DealCards(std::initializer_list<DealtCard> cards);
  Routine DealAndSay(Motion& (TutorialBattleUI::*draw)(), List<std::string> keys, int touchable_slot = -1);
  void AddSoulPoint(int points, int charges = 0);
  void SetBoard(const List<Fighter>& monsters, const List<Fighter>& own_units);
  void ShowMonsterCards(const List<Fighter>& monsters);
  void ClearBoard();
  Routine Fight(int enemy_cards, UserRoundResultInfo mine, UserRoundResultInfo enemy, bool battle_round, float wait);
  void HighlightSoulGem();
  void ShowResult();

  int perfect_rounds_ = 0;
};
