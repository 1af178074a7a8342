#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// A reward that the player can take after reaching a certain number of trophies.
class ClassProgressCard : public Component {
 public:
  Ref<Picture> CardBG, CardImage;
  Ref<Label> CardCount;
  Ref<SceneObject> ReceiveObj;       // shown while the reward can be taken
  Ref<SceneObject> ReceiveComplete;  // shown after the reward was taken
  Ref<SceneObject> Lock;             // shown while the player has too few trophies
  int ID = 0;                        // id of the reward's row in TROPHYCOLLECTREWARD_TABLE
  int Trophy = 0;                    // trophies that the player needs for the reward

  void SetCard(int id, int item_id, int item_count, int trophy);
  void Refresh();
  void OnClick();
};

// Shows one class, with its rewards and progress bars. Players reach a higher class by collecting trophies.
class ClassProgressPage : public Component {
 public:
  List<Ref<ClassProgressCard>> list;           // the rewards, in ascending order of the trophies that they need
  List<Ref<SceneObject>> Objlist;              // the parent object of each reward in `list`
  List<Ref<Picture>> progressImage;            // the progress bars, from the bottom up
  List<Ref<Picture>> progressHighTrophyImage;  // a highlight for each progress bar, shown while the bar is full
  // An additional progress bar below the first one, and its highlight. If the player has reached this class, the bar is
  // full, and the highlight is shown.
  Ref<Picture> SubProgressImage, SubProgressHighTrophyImage;
  List<Ref<Label>> ProgessTextList;
  Ref<Label> ProgessStart, ClassText, ClassNameBack, ClassName_1, ClassName_2;
  Ref<Picture> ClassIcon;
  List<int> ProgessValue;  // for each progress bar, the number of trophies at its upper end
  int StartTrophy = 0, classNum = 0;

  void SetPage(int class_number, int start_trophy) {
    classNum = class_number;
    StartTrophy = start_trophy;
  }
  void LoadPage();
  void Refresh();
  void FullProgress();
  void DisplayCard(int index, int item_id, int amount, int trophy);

  // Index of the bar in which this number of trophies lies, or of the last bar if the number lies above all bars.
  size_t BarIndexAt(int trophies) const;
  float FillOfBar(size_t bar, int trophies) const;  // filled part of the bar, 0 to 1

 private:
  void ShowClass();
};
