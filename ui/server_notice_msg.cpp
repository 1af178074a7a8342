#include "ui/server_notice_msg.h"

#include <climits>

COMPONENT(ServerNoticeMSG, Component) { FIELDS(ContentsRT, MsgRT, Msg) }

static constexpr float FlowLength = 1080;  // the text scrolls by this many units in FlowSpeedTime seconds

void ServerNoticeMSG::SetMessgae(const std::string& message, int play_count, float flow_speed_time) {
  text = message;
  PalyCount = play_count;
  FlowSpeedTime = flow_speed_time;
  if (SceneObject* layer = object().parent()) layer->SetSiblingIndex(INT_MAX);
}

Routine ServerNoticeMSG::Flow() {
  Msg->text = text;
  MsgRT->SetSize({Msg->TextSize(0).x, MsgRT->rect().height});
  const float strip_width = ContentsRT->rect().width, distance = MsgRT->rect().width + strip_width;
  const float speed = FlowSpeedTime > 0 ? FlowLength / FlowSpeedTime : FlowLength;
  const Vector3 start{strip_width, 0, 0};
  MsgRT->SetLocalPosition(start);
  int pass = 1;
  for (float moved = 0;;) {
    if (moved >= distance) {
      if (++pass == PalyCount) break;  // PalyCount is one more than the number of passes
      MsgRT->SetLocalPosition(start);
      moved = 0;
    }
    const float step = speed * engine::Clock::delta;
    MsgRT->SetLocalPosition(MsgRT->LocalPosition() - Vector3{step, 0, 0});
    moved += step;
    co_await NextFrame{};
  }
  SetObjectActive(false);
}
