#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// A reward of the class ladder, which the player can take from a certain number of trophies on.
class ClassProgressCard : public Component {
 public:
  Ref<Picture> CardBG, CardImage;
  Ref<Label> CardCount;
  Ref<SceneObject> ReceiveObj, ReceiveComplete, Lock;  // one is shown: reward ready, taken, locked
  int ID = 0;                                          // row of TROPHYCOLLECTREWARD
  int Trophy = 0;                                      // trophies that the reward needs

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

  size_t BarIndexAt(int trophies) const;            // the last bar if the trophies exceed its end
  float FillOfBar(size_t bar, int trophies) const;  // 0 to 1

 private:
  void ShowNames();
};
