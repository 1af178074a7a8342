#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// A card with a reward that the player can take after reaching a certain number of trophies.
class ClassProgressCard : public Component {
 public:
  Ref<Picture> CardBG, CardImage;
  Ref<Label> CardCount;
  Ref<SceneObject> ReceiveObj, ReceiveComplete, Lock;  // one is shown: reward can be taken, was taken, is locked
  int ID = 0;                                          // TROPHYCOLLECTREWARD id
  int Trophy = 0;                                      // trophies that the player needs for the reward

  void SetCard(int id, int ItemID, int ItemCount, int trophy);
  void Refresh();
  void OnClick();
};

// Shows one class, with its rewards and progress bars. Players reach a higher class by collecting trophies.
class ClassProgressPage : public Component {
 public:
  List<Ref<ClassProgressCard>> list;  // in ascending order of the trophies that they need
  List<Ref<SceneObject>> Objlist;     // parent objects of the cards
  // A progress bar for each entry of ProgessValue, and its highlight, which is only shown while the bar is full.
  List<Ref<Picture>> progressImage, progressHighTrophyImage;
  // The bar below the first one, which is full if the player has reached this class, and otherwise empty.
  Ref<Picture> SubProgressImage, SubProgressHighTrophyImage;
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

  size_t BarIndexAt(int trophies) const;            // the last bar for trophies beyond its end
  float FillOfBar(size_t bar, int trophies) const;  // 0 to 1

 private:
  void ShowClass();
};
