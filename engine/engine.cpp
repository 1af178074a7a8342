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
  static bool notifying = false;  // prevents an endless loop when a listener itself logs a line
  if (std::exchange(notifying, true)) return;
  logged(kind, std::string(line));
  notifying = false;
}

void Report(std::string_view fault) {
  if (!MainThread::IsCurrent()) {
    MainThread::Post([fault = std::string(fault)] { Report(fault); });
    return;
  }
  LogError(fault);
  static bool notifying = false;  // prevents an endless loop when an error occurs in a listener
  if (std::exchange(notifying, true)) return;
  ErrorReported(std::string(fault));
  notifying = false;
}

// Never destroyed, since the destructors of static variables may still call DeleteLater while the program ends.
static std::vector<std::unique_ptr<Object>>& to_delete = *new std::vector<std::unique_ptr<Object>>;

void DeleteLater(std::unique_ptr<Object> object) {
  if (object) {
    object->InvalidateRefs();
    to_delete.push_back(std::move(object));
  }
}

// Runs one fixed step for each Clock::FixedStep seconds of real time. `elapsed` is the real time since the last call.
static void RunFixedSteps(float elapsed) {
  static double since_last_step = 0;  // in seconds of real time
  const float frame_delta = std::exchange(Clock::delta, static_cast<float>(Clock::FixedStep) * Clock::scale);
  for (since_last_step += elapsed; since_last_step >= Clock::FixedStep - 1e-6; since_last_step -= Clock::FixedStep) {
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
  Clock::real_delta = elapsed;
  Clock::delta = elapsed * Clock::scale;
  Clock::now += Clock::delta;
  Clock::real += elapsed;

  Steps::RunStarts();
  RunIo();
  RunInput();
  RunFixedSteps(elapsed);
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
  std::exchange(to_delete, {}).clear();  // empties `to_delete` first, since a destructor may call DeleteLater
}

}  // namespace engine
