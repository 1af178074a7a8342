#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// A reward on the way up.
class ClassProgressCard : public Component {
 public:
  Ref<Picture> CardBG, CardImage;
  Ref<Label> CardCount;
  Ref<SceneObject> ReceiveObj, ReceiveComplete, Lock;  // it can be taken, it was taken, it is out of reach
  int ID = 0;                                          // TROPHYCOLLECTREWARD
  int Trophy = 0;                                      // from which on it can be taken

  void SetCard(int id, int ItemID, int ItemCount, int trophy);
  void Refresh();
  void OnClick();
};

// The way through one class. It is filled when it comes into view.
class ClassProgressPage : public Component {
 public:
  List<Ref<ClassProgressCard>> list;  // by reward
  List<Ref<SceneObject>> Objlist;     // where they stand
  // The stretches from one threshold to the next. The second picture of each shows only when it is full.
  List<Ref<Picture>> progressImage, progressHighTrophyImage;
  Ref<Picture> SubProgressImage, SubProgressHighTrophyImage;  // up to the class's beginning
  List<Ref<Label>> ProgessTextList;
  Ref<Label> ProgessStart, ClassText, ClassNameBack, ClassName_1, ClassName_2;
  Ref<Picture> ClassIcon;
  List<int> ProgessValue;  // the upper end of each stretch
  int StartTrophy = 0, classNum = 0;

  void SetPage(int ClassNum, int startTrophy) { classNum = ClassNum, StartTrophy = startTrophy; }
  void LoadPage();
  void Refresh();
  void FullProgress();
  void DisplayCard(int index, int ItemID, int amount, int trophy);

  size_t StretchOf(int trophies) const;  // the last one for those beyond it
  float Filled(size_t stretch, int trophies) const;

 private:
  void ShowNames();
};
