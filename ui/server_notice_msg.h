#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// A notice from the operators, which scrolls from right to left in front of everything.
class ServerNoticeMSG : public Component {
 public:
  Ref<Rectangle> ContentsRT;  // the strip in which the text scrolls
  Ref<Rectangle> MsgRT;       // the text's rectangle, which moves through the strip
  Ref<Label> Msg;
  std::string text;
  // The text scrolls past PalyCount - 1 times. If PalyCount is 1 or less, the text scrolls past again and again.
  int PalyCount = 0;
  float FlowSpeedTime = 0;  // seconds to scroll by 1080 units

  void SetMessgae(const std::string& message, int play_count, float flow_speed_time);

  void OnShown() override { StartRoutine(Flow()); }

 private:
  Routine Flow();
};
