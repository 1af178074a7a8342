#pragma once
#include "engine/engine.h"
#include "engine/motion.h"
#include "engine/widgets.h"

class ItemIcon;
class Maze;
namespace TBL {
struct MAZEMAPDATA;
}

// A stage in the maze page's list. Pressing the stage unfolds its monsters and rewards.
class MazeItem : public Component {
 public:
  static constexpr float ClosedHeight = 245, OpenHeight = 850;
  static const Curve SmoothStep;

  float MazeMotionTime = 0.3f;
  Ref<Picture> MoveSubImage;  // the stage's monsters and rewards, which slide into view when the stage unfolds
  Ref<Toggle> toggle;
  int index = 0;
  Ref<Maze> maze;
  Ref<Picture> BossMonsterImage, MazeCleared;
  List<Ref<ItemIcon>> monsterImageList, CharacterImageList;  // CharacterImageList shows the rewards
  Ref<Picture> MazeBG, StageOn, StageOff, MazeDifficultyImage;
  Ref<Label> Level, MazeName, MazeDec;
  Ref<SceneObject> MazeButton, MazeLock;
  Ref<Picture> NotEnoughTicketImage;
  // C, R and SR are ratings of cards. Each object is shown if the stage's card pack guarantees cards of this rating.
  Ref<SceneObject> C_Card, R_Card, SR_Card;
  Ref<Label> C_CardCount, R_CardCount, SR_CardCount;
  Ref<Label> Recommend_C, Recommend_R, Recommend_SR, Recommend_SSR;
  int MazeID = 0;  // MAZEMAPDATA id of the stage

  void SetMazeData(int stage_id);
  void OnMaze();   // unfolds the stage
  void OffMaze();  // folds the stage
  void ToggleUpdate(bool on);
  void OnClickEnter();

  void OnCreated() override;

 private:
  void ShowCardPack(const TBL::MAZEMAPDATA& stage);
  void ShowRecommendedLevels(const TBL::MAZEMAPDATA& stage);
  void ShowEntrance(const TBL::MAZEMAPDATA& stage);
  void ShowMonstersAndRewards(const TBL::MAZEMAPDATA& stage);
  void AnimateTo(float content_y, float height);

  Ref<Motion> content_motion_, height_motion_;
};
