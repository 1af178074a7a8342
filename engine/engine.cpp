#include "engine/engine.h"

#include <cstdio>

#include "engine/main_thread.h"
#include "engine/phases.h"

namespace engine {

void Log(std::string_view line, LogKind kind) {
  if (!MainThread::IsCurrent()) {
    MainThread::Post([line = std::string(line), kind] { Log(line, kind); });
    return;
  }
  std::fprintf(
      stderr, "%s%.*s\n", kind == LogKind::Error ? "[error] " : "", static_cast<int>(line.size()), line.data());
  static bool telling = false;  // listeners may log, too; their lines are not passed to the listeners
  if (std::exchange(telling, true)) return;
  logged(kind, std::string(line));
  telling = false;
}

void Report(std::string_view fault) {
  if (!MainThread::IsCurrent()) {
    MainThread::Post([fault = std::string(fault)] { Report(fault); });
    return;
  }
  LogError(fault);
  static bool telling = false;  // errors in a listener are not passed to the listeners
  if (std::exchange(telling, true)) return;
  reported(std::string(fault));
  telling = false;
}

static std::vector<std::unique_ptr<Object>>& deleted = *new std::vector<std::unique_ptr<Object>>;

void DeleteLater(std::unique_ptr<Object> object) {
  if (object) {
    object->InvalidateRefs();
    deleted.push_back(std::move(object));
  }
}

static void Step(float elapsed) {
  static double left = 0;  // real seconds that no fixed step has covered yet
  const float frame_delta = std::exchange(Clock::delta, static_cast<float>(Clock::FixedStep) * Clock::scale);
  for (left += elapsed; left >= Clock::FixedStep - 1e-6; left -= Clock::FixedStep) {
    ++Clock::step;
    Clock::in_step = true;
    Steps::RunStarts();
    Steps::Run(Steps::Fixed, &Component::OnFixedStep);
    Routines::Run(Until::FixedStep);
    Clock::in_step = false;
  }
  Clock::delta = frame_delta;
}

void RunFrame(float elapsed) {
  ++Clock::frame;
  Clock::elapsed = elapsed;
  Clock::delta = elapsed * Clock::scale;
  Clock::now += Clock::delta;
  Clock::real += elapsed;

  Steps::RunStarts();
  RunIo();
  RunInput();
  Step(elapsed);
  Steps::RunStarts();
  Steps::Run(Steps::Frame, &Component::OnFrame);
  Routines::Run(Until::Frame);
  RunMotions();
  Steps::Run(Steps::Animate, &Component::OnAnimate);
  Steps::Run(Steps::Late, &Component::OnLateFrame);
  PlaceCanvases();
  RunLayout();
  RunDrawing();
  Routines::Run(Until::EndOfFrame);

  Steps::DropHidden();
  std::exchange(deleted, {}).clear();
}

}  // namespace engine
