#pragma once
// The banners of a round, and small parts of the battle's screen.
#include "core/tween.h"
#include "engine/engine.h"
#include "engine/widgets.h"

class BattleUI;

enum class RoundResultType { None, Perfect, Victory, Defeat };

class RoundNormal : public Component {
 public:
  List<Ref<Picture>> RoundNumbers;  // first and second digit; the second is hidden below 10

  void SetRoundInfo(int Round);
};

// The result of a round: perfect, victory or defeat. BattleUI removes it once it has finished.
class RoundResultEffect : public Component {
 public:
  Ref<SceneObject> PerfectEffectObject, VictoryEffectObject, DefeatEffectObject, WinEffect_1, WinEffect_2;
  int PerfectEffectSoundID = 0, VictoryEffectSoundID = 0, DefeatEffectSoundID = 0;
  float CloseTime = 1;  // seconds after its last motion
  RoundResultType CurrentResultEffectType{};
  bool CompleteEffect = false, FinishEffect = false;
  List<Ref<TweenImageColor>> TweenImageColors;
  List<Ref<TweenScale>> TweenScales;

  void OnStart() override;
  void OnFrame() override;
};

// A utility card that was used in this round, and how often.
class UsedUtilCard : public Component {
 public:
  Ref<Picture> BackGroundImage, UtilCardImage;
  Ref<Label> UseCount;
  int m_iUtilCardID = 0, m_iUtilCardGrade = 0;  // the grade of its first use
  int m_iUtilCardUseCount = 1;

  void IncreaseUtilCardUseCount();
  bool IsEnableUseUtilCard(int CardGrade) const { return m_iUtilCardGrade < CardGrade; }

  void OnStart() override;
};

// A menu that is open while it is pressed. Releasing the finger on an entry runs it.
class BattleMenu : public Component {
 public:
  enum class SelectMenu { None, Surrender, Emoticon, AddCard };

  bool MenuDrag = false;
  Ref<Rectangle> MenuBg;
  Ref<SceneObject> Menu;
  Ref<BattleUI> battleUI;
  SelectMenu Select{};

  void MenuOpen();
  void DragStart() { MenuDrag = true; }
  void SetSelect(SelectMenu menu) { Select = menu; }
  void DragEnd();
  void CancelMenu();
  void MenuClose();
};
