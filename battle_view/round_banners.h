#pragma once
// Parts of the battle's screen: the banners that announce a round and its result, the icon of a used utility card, and
// a menu.
#include "core/tween.h"
#include "engine/engine.h"
#include "engine/widgets.h"

class BattleUI;

enum class RoundResultType { None, Perfect, Victory, Defeat };

// Announces the number of a round.
class RoundNormal : public Component {
 public:
  List<Ref<Picture>> RoundNumbers;  // the first and the second digit; in rounds 1 to 9, the second is hidden

  void SetRoundInfo(int round);
};

// Announces the result of a round.
class RoundResultEffect : public Component {
 public:
  Ref<SceneObject> PerfectEffectObject, VictoryEffectObject, DefeatEffectObject, WinEffect_1, WinEffect_2;
  int PerfectEffectSoundID = 0, VictoryEffectSoundID = 0, DefeatEffectSoundID = 0;
  float CloseTime = 1;  // seconds from the end of the last motion until the banner closes
  RoundResultType CurrentResultEffectType{};
  bool IsDraw = false;          // a draw is shown like a defeat, but with the word for a draw
  bool CompleteEffect = false;  // all motions have ended
  bool FinishEffect = false;    // CloseTime has passed since the end of the last motion; BattleUI removes the banner
  List<Ref<TweenImageColor>> TweenImageColors;
  List<Ref<TweenScale>> TweenScales;

  void OnStart() override;
  void OnFrame() override;
};

// Shows a utility card that the player has used in this round, and how often. Utility cards give the player soul points
// or more cards.
class UsedUtilCard : public Component {
 public:
  Ref<Picture> BackGroundImage, UtilCardImage;
  Ref<Label> UseCount;
  int m_iUtilCardID = 0;
  int m_iUtilCardGrade = 0;  // the grade with which the card was first used
  int m_iUtilCardUseCount = 1;

  void IncreaseUtilCardUseCount();
  // In one round, a utility card can be used again only with a higher grade than the first time.
  bool IsEnableUseUtilCard(int grade) const { return m_iUtilCardGrade < grade; }

  void OnStart() override;
};

// A menu that is open while the player holds a finger on it. Lifting the finger chooses the entry below the finger. Not
// used at present.
class BattleMenu : public Component {
 public:
  enum class SelectMenu { None, Surrender, Emoticon, AddCard };

  bool MenuDrag = false;  // the finger is on the menu
  Ref<Rectangle> MenuBg;
  Ref<SceneObject> Menu;
  Ref<BattleUI> battleUI;
  SelectMenu Select{};  // the entry below the finger

  void MenuOpen();  // only sets the width of the background, to that of the screen
  void DragStart() { MenuDrag = true; }
  void SetSelect(SelectMenu menu) { Select = menu; }
  void DragEnd();
  void CancelMenu();
  void MenuClose();  // does nothing while MenuDrag is set
};
