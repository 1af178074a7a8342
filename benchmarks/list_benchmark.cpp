// Measures long lists: a collection of 500 cards, and a ranking of 1,000 rows. `Opening` measures how
// long it takes to fill and show a list, and `Scrolling` measures a frame in which the list scrolls.
#include <benchmark/benchmark.h>

#include "engine/draw.h"
#include "engine/engine.h"
#include "engine/widgets.h"
#include "engine/window.h"

namespace {

constexpr float FrameTime = 1 / 60.f;  // seconds

struct ListKind {
  const char* layout;  // JSON of the component that arranges the entries
  const char* entry;   // JSON of the template of an entry
  int count;
};

constexpr ListKind Cards{R"("Grid": {"cell": {"x": 240, "y": 320}, "columns": 4})",
    R"x({"name": "card", "components": {"Rectangle": {}, "Picture": {}, "Button": {"calls": "OnClick"}}, "children": [
      {"name": "face", "components": {"Rectangle": {"sizeDelta": {"x": 200, "y": 200}}, "Picture": {}}},
      {"name": "frame", "components": {"Rectangle": {"sizeDelta": {"x": 240, "y": 320}}, "Picture": {"touchable": false}}},
      {"name": "level", "position": {"y": 130}, "components": {"Rectangle": {}, "Label": {"text": "LV 12", "fontSize": 28}}},
      {"name": "gauge", "position": {"y": -130}, "components": {"Rectangle": {"sizeDelta": {"x": 200, "y": 30}}, "Picture": {}}, "children": [
        {"name": "fill", "components": {"Rectangle": {"sizeDelta": {"x": 200, "y": 30}}, "Picture": {"fill": 0.4}}},
        {"name": "count", "components": {"Rectangle": {"sizeDelta": {"x": 200, "y": 30}}, "Label": {"text": "12/50", "fontSize": 28}}}]},
      {"name": "new", "active": false, "components": {"Rectangle": {}, "Picture": {}}}]})x",
    500};
constexpr ListKind Ranking{R"("Column": {"stretch": true})",
    R"x({"name": "row", "components": {"Rectangle": {"sizeDelta": {"x": 1000, "y": 120}}, "Picture": {}}, "children": [
      {"name": "place", "position": {"x": -450}, "components": {"Rectangle": {}, "Label": {"text": "123"}}},
      {"name": "face", "position": {"x": -330}, "components": {"Rectangle": {}, "Picture": {}}},
      {"name": "name", "position": {"x": -100}, "components": {"Rectangle": {"sizeDelta": {"x": 300, "y": 50}}, "Label": {"text": "필경사"}}},
      {"name": "trophies", "position": {"x": 200}, "components": {"Rectangle": {}, "Label": {"text": "4,321"}}},
      {"name": "visit", "position": {"x": 400}, "components": {"Rectangle": {}, "Picture": {}, "Button": {"calls": "OnClick"}}}]})x",
    1000};

// Returns the JSON of a page with an empty list. `layout` is the JSON of the component that arranges its entries.
std::string MakePageTemplate(const std::string& layout) {
  constexpr std::string_view Placeholder = "LAYOUT";
  std::string json = R"({"name": "page", "components": {"Canvas": {}}, "children": [
      {"name": "list", "components": {"Rectangle": {"sizeDelta": {"x": 1000, "y": 1600}}, "Clip": {}, "Picture": {},
        "ScrollView": {"content": "content"}}, "children": [{"name": "content", "components": {
        "Rectangle": {"anchorMin": {"x": 0, "y": 1}, "anchorMax": {"x": 1, "y": 1}, "pivot": {"x": 0.5, "y": 1}},
        "FitContent": {}, LAYOUT}}]}]})";
  return json.replace(json.find(Placeholder), Placeholder.size(), layout);
}

class Page {
 public:
  explicit Page(const ListKind& kind)
      : kind_(kind),
        entry_(engine::Template::Parse(kind.entry, "entry")),
        top_(&engine::Instantiate(MakePageTemplate(kind.layout), SceneObject::Root())) {
    engine::RunFrame(FrameTime);
  }
  ~Page() {
    top_->Destroy();
    engine::RunFrame(0);
  }
  void Fill() {
    SceneObject& content = *top_->Find("list/content");
    for (int i = 0; i < kind_.count; ++i) entry_->Instantiate(content);
  }
  ScrollView& list() { return *top_->Find("list")->Get<ScrollView>(); }

 private:
  const ListKind& kind_;
  std::shared_ptr<engine::Template> entry_;
  Ref<SceneObject> top_;
};

// Makes the engine draw to a picture in memory. The processor fills its pixels, while in the game, the graphics card
// does this work. The picture is small, so that this work hardly adds to the measured time.
void OpenSmallPicture() { engine::Window::OpenInMemory(135, 240); }

void Opening(benchmark::State& state, const ListKind& kind) {
  OpenSmallPicture();
  for (auto _ : state) {
    state.PauseTiming();
    std::optional<Page> page(kind);
    state.ResumeTiming();
    page->Fill();
    engine::RunFrame(FrameTime);
    engine::DrawAll();
    state.PauseTiming();
    page.reset();
    state.ResumeTiming();
  }
  engine::Window::Close();
}
BENCHMARK_CAPTURE(Opening, Cards, Cards)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Opening, Ranking, Ranking)->Unit(benchmark::kMillisecond);

void Scrolling(benchmark::State& state, const ListKind& kind) {
  OpenSmallPicture();
  {  // the page is destroyed at the end of this block, before the window is closed
    Page page(kind);
    page.Fill();
    engine::RunFrame(FrameTime);
    float position = 0;
    for (auto _ : state) {
      position = position < 1 ? position + 0.001f : 0;
      page.list().SetVerticalPosition(position);
      engine::RunFrame(FrameTime);
      engine::DrawAll();
    }
  }
  engine::Window::Close();
}
BENCHMARK_CAPTURE(Scrolling, Cards, Cards)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Scrolling, Ranking, Ranking)->Unit(benchmark::kMillisecond);

}  // namespace
