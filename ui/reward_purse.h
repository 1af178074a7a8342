#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"
#include "engine/motion.h"

enum class UserItemType;

// The player's gold or jewels. Appears at the top of a page that covers the lobby's counters, while a reward flies
// there.
class RewardPurse : public Component {
 public:
  Ref<Picture> Icon;   // where the reward arrives
  Ref<Picture> Flash;  // lights up when it does
  Ref<Label> Text;

  // Shows the amount without the reward, which the account already has.
  static Ref<RewardPurse> Open(SceneObject& page, UserItemType type, int reward);
  void CountUp();

  void OnCreated() override { home_ = object().position->y; }
  void OnHidden() override { object().Destroy(); }  // the page has closed

 private:
  Routine Visit();
  int Now() const;
  void Slide(float y);

  UserItemType type_{};
  int before_ = 0;  // amount without the reward
  float home_ = 0;  // height at which the purse rests
  Ref<Motion> slide_;
};
