// Measures how long the engine takes to run a frame with a thousand widgets, to find the touched widget, to create
// objects from a template, and to resume coroutines.
#include <benchmark/benchmark.h>

#include "engine/engine.h"
#include "engine/widgets.h"

namespace {

// A list of a hundred rows with ten objects each: buttons, toggles, pictures and texts, as in a shop or a collection.
class Screen {
 public:
  Screen() : top_(&engine::Instantiate(R"({"name": "page", "components": {"Canvas": {}}})", SceneObject::Root())) {
    constexpr const char* Row = R"x({"name": "row", "components": {"Rectangle": {"sizeDelta": {"x": 1000, "y": 100}},
      "Row": {"spacing": {"x": 5, "y": 0}}}, "children": [
      {"name": "icon", "components": {"Rectangle": {}, "Picture": {}}},
      {"name": "buy", "components": {"Rectangle": {}, "Picture": {}, "Button": {"calls": "OnClickBuy(1)"}}},
      {"name": "on", "components": {"Rectangle": {}, "Picture": {}, "Toggle": {}}},
      {"name": "price", "components": {"Rectangle": {}, "Label": {"text": "100"}, "FitContent": {"width": true}}},
      {"name": "count", "components": {"Rectangle": {}, "Label": {"text": "x 1"}, "FitContent": {"width": true}}},
      {"name": "name", "components": {"Rectangle": {}, "Label": {"text": "name"}, "FitContent": {"width": true}}},
      {"name": "level", "components": {"Rectangle": {}, "Label": {"text": "Lv 1"}, "FitContent": {"width": true}}},
      {"name": "note", "components": {"Rectangle": {}, "Label": {"text": "note"}, "FitContent": {"width": true}}},
      {"name": "badge", "components": {"Rectangle": {}, "Picture": {}}}]})x";
    SceneObject& list = top_->AddChild("list");
    list.Add<Rectangle>();
    list.Add<engine::Column>();
    list.Add<engine::FitContent>();
    const auto row = engine::Template::Parse(Row, "row");
    for (int i = 0; i < 100; ++i) {
      SceneObject& made = row->Instantiate(list);
      made.EachInChildren<Label>([&](Label& label) { texts.push_back(&label); });
    }
    for (int i = 0; i < 3; ++i) engine::RunFrame(1 / 60.f);
  }
  ~Screen() {
    top_->Destroy();
    engine::RunFrame(0);
  }

  std::vector<Label*> texts;

 private:
  Ref<SceneObject> top_;
};

void IdleFrameWithThousandWidgets(benchmark::State& state) {
  const Screen screen;
  for (auto _ : state) engine::RunFrame(1 / 60.f);
}
BENCHMARK(IdleFrameWithThousandWidgets)->Unit(benchmark::kMicrosecond);

void FrameInWhichFiveHundredTextsChange(benchmark::State& state) {
  const Screen screen;
  int count = 0;
  for (auto _ : state) {
    for (Label* label : screen.texts) label->text = std::to_string(++count);
    engine::RunFrame(1 / 60.f);
  }
}
BENCHMARK(FrameInWhichFiveHundredTextsChange)->Unit(benchmark::kMicrosecond);

void FindTouchedOfThousandWidgets(benchmark::State& state) {
  const Screen screen;
  for (auto _ : state) benchmark::DoNotOptimize(engine::Input::TouchableAt({540, 960}));
}
BENCHMARK(FindTouchedOfThousandWidgets)->Unit(benchmark::kMicrosecond);

void InstantiateTemplateOfFiftyObjects(benchmark::State& state) {
  std::string text = R"({"name": "popup", "components": {"Rectangle": {}}, "children": [)";
  for (int i = 0; i < 25; ++i) {
    text += i ? "," : "";
    text +=
        R"x({"name": "button", "position": {"x": 10, "y": 20}, "components": {"Rectangle": {"sizeDelta": {"x": 200, "y": 80}},
      "Picture": {"sprite": "UI/Button/blue"}, "Button": {"calls": "OnClickOK(1)"}}, "children": [
      {"name": "text", "components": {"Rectangle": {"anchorMax": {"x": 1, "y": 1}}, "Label": {"text": "OK", "fontSize": 40}}}]})x";
  }
  const auto popup = engine::Template::Parse(text + "]}", "popup");
  SceneObject& parent = SceneObject::Root().AddChild("parent");
  for (auto _ : state) {
    SceneObject& made = popup->Instantiate(parent);
    state.PauseTiming();
    made.Destroy();
    engine::RunFrame(0);
    state.ResumeTiming();
  }
  parent.Destroy();
}
BENCHMARK(InstantiateTemplateOfFiftyObjects)->Unit(benchmark::kMicrosecond);

Routine Wait() {
  while (true) co_await NextFrame{};
}

void ResumeWaitingRoutine(benchmark::State& state) {
  SceneObject& host = SceneObject::Root().AddChild("host");
  auto& component = host.Add<Rectangle>();
  constexpr int Count = 1000;
  for (int i = 0; i < Count; ++i) (void)component.StartRoutine(Wait());
  for (auto _ : state) {
    ++engine::Clock::frame;
    engine::Routines::Run(engine::Until::Frame);
  }
  state.SetItemsProcessed(state.iterations() * Count);  // the time per routine is 1 / items_per_second
  host.Destroy();
  engine::RunFrame(0);
}
BENCHMARK(ResumeWaitingRoutine);

}  // namespace
