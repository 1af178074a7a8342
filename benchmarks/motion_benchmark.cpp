#include "engine/motion.h"

#include <benchmark/benchmark.h>

#include "engine/engine.h"
#include "engine/graphics.h"
#include "engine/skeleton.h"

// One frame with many running motions. Half of them change the colour of texts, the others the position of objects.
static void RunningMotions(benchmark::State& state) {
  SceneObject& top = SceneObject::Root().AddChild("motions");
  for (int i = 0; i < state.range(0); ++i) {
    SceneObject& object = top.AddChild("object");
    if (i % 2)
      Motion::To(object, &SceneObject::position, {100, 100, 0}, 1).Loops(-1, LoopType::Yoyo);
    else
      Motion::To(object.Add<engine::Label>(), &engine::Label::color, {0, 0, 0, 1}, 1).Loops(-1, LoopType::Yoyo);
  }
  for (auto _ : state) engine::RunFrame(0.016f);
  top.Destroy();
  engine::RunFrame(0);
}
BENCHMARK(RunningMotions)->Arg(100)->Arg(10'000)->Unit(benchmark::kMicrosecond);

// One frame of a hundred skeletons. Each has twenty bones, and an animation rotates and scales all of them.
static void AnimatedSkeletons(benchmark::State& state) {
  SceneObject& top = SceneObject::Root().AddChild("figures");
  std::string parts, bones;
  for (int i = 0; i < 20; ++i) {
    const std::string comma = i ? "," : "", name = "\"" + std::to_string(i) + "\"";
    parts += comma + name + R"(: {"rotation": [[0, 0], [0.5, 20], [1, 0]], "scale": [[0, 1], [0.5, 1.1], [1, 1]]})";
    bones += comma + R"({"name": )" + name + "}";
  }
  const auto figure = engine::Template::Parse(
      R"({"name": "figure", "components": {"Skeleton": {"animation": "a", "animations": {"a": {"loop": true, "parts": {)" +
          parts + R"(}}}}}, "children": [)" + bones + "]}",
      "figure");
  for (int i = 0; i < 100; ++i) figure->Instantiate(top);
  for (auto _ : state) engine::RunFrame(0.016f);
  top.Destroy();
  engine::RunFrame(0);
}
BENCHMARK(AnimatedSkeletons)->Unit(benchmark::kMicrosecond);
