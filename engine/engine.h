#pragma once
// The engine's main header: scene, frames and log.
#include "engine/scene.h"
#include "engine/space.h"

namespace engine {

// Runs one frame, in this order: OnStart, input, OnFixedStep, OnFrame, routines, motions, OnAnimate, OnLateFrame,
// layout, drawing. `elapsed` is in real seconds; game time advances by `elapsed` times Clock::scale.
void RunFrame(float elapsed);

// ---- the log ----

enum class LogKind { Info, Error };
void Log(std::string_view line, LogKind kind = LogKind::Info);
inline void LogError(std::string_view line) { Log(line, LogKind::Error); }
// Raised with each line that is logged.
inline Event<LogKind, std::string>& logged = *new Event<LogKind, std::string>;
// Raised with each error that is passed to Report() in object.h, such as a caught exception. LogError doesn't raise it.
inline Event<std::string>& ErrorReported = *new Event<std::string>;

}  // namespace engine

// Lets the game use these frequent names without "engine::".
using engine::Action, engine::CallArgument, engine::Color, engine::Component, engine::Drawn, engine::Event,
    engine::First;
using engine::List, engine::StringMap, engine::NextFrame, engine::Rectangle, engine::Ref, engine::Routine,
    engine::RunningRoutine;
using engine::SceneObject, engine::Seconds, engine::Shared, engine::Vector2, engine::Vector3;
