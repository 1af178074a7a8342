#include "engine/motion.h"

#include <benchmark/benchmark.h>

#include "engine/engine.h"
#include "engine/graphics.h"

// One frame in which so many motions run, half of them members of widgets and half of plain objects.
static void RunningMotions(benchmark::State& state) {
  SceneObject& top = SceneObject::Root().AddChild("motions");
  for (int i = 0; i < state.range(0); ++i) {
    SceneObject& one = top.AddChild("one");
    if (i % 2)
      Motion::To(one, &SceneObject::position, {100, 100, 0}, 1).Loops(-1, LoopType::Yoyo);
    else
      Motion::To(one.Add<engine::Label>(), &engine::Label::color, {0, 0, 0, 1}, 1).Loops(-1, LoopType::Yoyo);
  }
  for (auto _ : state) engine::RunFrame(0.016f);
  top.Destroy();
  engine::RunFrame(0);
}
BENCHMARK(RunningMotions)->Arg(100)->Arg(10'000)->Unit(benchmark::kMicrosecond);
