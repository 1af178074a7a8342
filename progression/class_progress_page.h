#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// A reward of the class ladder, given for a number of trophies.
class ClassProgressCard : public Component {
 public:
  Ref<Picture> CardBG, CardImage;
  Ref<Label> CardCount;
  Ref<SceneObject> ReceiveObj, ReceiveComplete, Lock;  // one is shown: can be taken, was taken, locked
  int ID = 0;                                          // row of TROPHYCOLLECTREWARD
  int Trophy = 0;                                      // trophies that the player needs for it

  void SetCard(int id, int ItemID, int ItemCount, int trophy);
  void Refresh();
  void OnClick();
};

// One class of the ladder, with its rewards and progress bars. LoadPage fills it when it comes into view.
class ClassProgressPage : public Component {
 public:
  List<Ref<ClassProgressCard>> list;  // in ascending order
  List<Ref<SceneObject>> Objlist;     // the cards' parents
  // Progress bars between two trophy thresholds, and their highlights, which only full bars show.
  List<Ref<Picture>> progressImage, progressHighTrophyImage;
  Ref<Picture> SubProgressImage, SubProgressHighTrophyImage;  // the bar that leads up to this class
  List<Ref<Label>> ProgessTextList;
  Ref<Label> ProgessStart, ClassText, ClassNameBack, ClassName_1, ClassName_2;
  Ref<Picture> ClassIcon;
  List<int> ProgessValue;  // trophies at the upper end of each bar
  int StartTrophy = 0, classNum = 0;

  void SetPage(int ClassNum, int startTrophy) {
    classNum = ClassNum;
    StartTrophy = startTrophy;
  }
  void LoadPage();
  void Refresh();
  void FullProgress();
  void DisplayCard(int index, int ItemID, int amount, int trophy);

  size_t StretchOf(int trophies) const;  // index of the bar; the last one if there are more trophies
  float Filled(size_t stretch, int trophies) const;

 private:
  void ShowNames();
};
