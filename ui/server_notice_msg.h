#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// The operators' notice, which passes over everything from right to left.
class ServerNoticeMSG : public Component {
 public:
  Ref<Rectangle> ContentsRT;  // the strip
  Ref<Rectangle> MsgRT;       // the moving text's
  Ref<Label> Msg;
  std::string text;
  int PalyCount = 0;        // one more than it passes; 1 or less: without end
  float FlowSpeedTime = 0;  // seconds for 1080 units

  void SetMessgae(const std::string& Text, int playCount, float flowSpeedTime);

  void OnShown() override { StartRoutine(Flow()); }

 private:
  Routine Flow();
};
