#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"
#include "engine/motion.h"

enum class UserItemType;

// Shows the player's gold or jewels at the top of a page that covers the lobby's counters, while a reward flies to this
// display.
class RewardPurse : public Component {
 public:
  Ref<Picture> Icon;   // where the reward arrives
  Ref<Picture> Flash;  // lights up when the reward arrives
  Ref<Label> Text;

  // Shows the amount without the reward, although the account already contains it.
  static Ref<RewardPurse> Open(SceneObject& page, UserItemType type, int reward);
  void CountUp();  // to the amount in the account

  void OnCreated() override { visible_y_ = object().position->y; }
  void OnHidden() override { object().Destroy(); }  // the page has closed

 private:
  Routine ShowDuringFlight();
  int CurrentAmount() const;
  void SlideTo(float y);

  UserItemType type_{};
  int old_amount_ = 0;   // the amount without the reward
  float visible_y_ = 0;  // position at which the purse can be seen
  Ref<Motion> slide_;
};
