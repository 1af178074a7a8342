#pragma once
// What the game's headers lean on.
#include "engine/scene.h"
#include "engine/space.h"

namespace engine {

// One frame: starts, input, fixed steps, frames, routines, motions, animations, late frames, layout and drawing.
// `elapsed` is real time; game time follows the clock's scale.
void RunFrame(float elapsed);

// ---- the log ----

enum class LogKind { Info, Error };
void Log(std::string_view line, LogKind kind = LogKind::Info);
inline void LogError(std::string_view line) { Log(line, LogKind::Error); }
// Who else hears each line: the developer console, and the tests.
inline Event<LogKind, std::string>& logged = *new Event<LogKind, std::string>;
inline Event<std::string>& reported = *new Event<std::string>;  // the faults that Guarded caught

}  // namespace engine

// The words that the game's headers use all day.
using engine::Action, engine::CallArgument, engine::Color, engine::Component, engine::Drawn, engine::Event,
    engine::First;
using engine::List, engine::Members, engine::NextFrame, engine::Rectangle, engine::Ref, engine::Routine,
    engine::Running;
using engine::SceneObject, engine::Seconds, engine::Shared, engine::Vector2, engine::Vector3;
