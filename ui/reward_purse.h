#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"
#include "engine/motion.h"

enum class UserItemType;

// Shows the player's gold or jewels for a few seconds at the top of a page. When the player gets a reward, its picture
// flies there. Only pages that cover the lobby need a purse, since the lobby always shows these amounts.
class RewardPurse : public Component {
 public:
  Ref<Picture> Icon;   // where the reward arrives
  Ref<Picture> Flash;  // lights up when the reward arrives
  Ref<Label> Text;

  // Shows a purse on the page. The account already contains the reward, but the purse shows the amount without it until
  // CountUp is called.
  static Ref<RewardPurse> Open(SceneObject& page, UserItemType type, int reward);
  void CountUp();  // gradually raises the displayed amount to the amount in the account

  void OnCreated() override { visible_y_ = object().position->y; }
  void OnHidden() override { object().Destroy(); }  // the page has closed, and the purse is not needed any more

 private:
  Routine ShowBriefly();
  int CurrentAmount() const;
  void SlideTo(float y);

  UserItemType type_{};
  int old_amount_ = 0;   // the amount without the reward
  float visible_y_ = 0;  // vertical position at which the purse is visible
  Ref<Motion> slide_;
};
