#include "engine/device.h"
#include "engine/widgets.h"
#include "tests/support.h"

using engine::Input, engine::Instantiate, engine::Rect;
using tests::RunFrames, tests::Scene;

namespace {

SceneObject& AddArea(SceneObject& parent, Vector2 size, std::string name = "") {
  SceneObject& made = parent.AddChild(std::move(name));
  made.Add<Rectangle>().sizeDelta = size;
  return made;
}

// Returns the position of the object's top left corner in its parent, and its size: "5,7 50x20" is 5 from the left, 7
// from the top, 50 wide and 20 high.
std::string Area(const SceneObject& object) {
  const Rect parent_rect = object.parent()->rectangle()->rect(), rect = object.rectangle()->rect();
  const Vector3 pivot_position = object.rectangle()->LocalPosition();
  const auto text = [](float value) { return std::to_string(static_cast<int>(std::lround(value))); };
  return text(pivot_position.x + rect.x - parent_rect.x) + "," +
         text(parent_rect.y + parent_rect.height - pivot_position.y - rect.y - rect.height) + " " + text(rect.width) +
         "x" + text(rect.height);
}

std::string Areas(const SceneObject& parent) {
  std::string all;
  for (const SceneObject* child : parent.children()) all += Area(*child) + "; ";
  return all;
}

struct LayoutTest : testing::Test {
  Scene page{R"({"name": "page", "components": {"Canvas": {}}})"};
};

}  // namespace

TEST_F(LayoutTest, GroupsPlaceTheirChildren) {
  // The numbers for `align` are values of Align: 1 top, 4 centre, 5 right, 8 bottom right.
  const std::pair<const char*, const char*> cases[] = {
      {R"({"Row": {"spacing": {"x": 10, "y": 0}, "left": 5, "top": 7}})", "5,7 50x20; 65,7 30x40; 105,7 50x20; "},
      {R"({"Row": {"align": 4}})", "85,90 50x20; 135,80 30x40; 165,90 50x20; "},
      {R"({"Row": {"align": 8, "right": 10}})", "160,180 50x20; 210,160 30x40; 240,180 50x20; "},
      {R"({"Row": {"stretch": true, "share": true, "spacing": {"x": 15, "y": 0}, "bottom": 10}})",
          "0,0 90x190; 105,0 90x190; 210,0 90x190; "},
      {R"({"Column": {"stretch": true, "spacing": {"x": 0, "y": 10}}})", "0,0 300x20; 0,30 300x40; 0,80 300x20; "},
      {R"({"Column": {"align": 5}})", "250,60 50x20; 270,80 30x40; 250,120 50x20; "},
      {R"({"Grid": {"cell": {"x": 100, "y": 60}, "spacing": {"x": 5, "y": 5}}})",
          "0,0 100x60; 105,0 100x60; 0,65 100x60; "},
      {R"({"Grid": {"cell": {"x": 100, "y": 60}, "columns": 1}})", "0,0 100x60; 0,60 100x60; 0,120 100x60; "},
      {R"({"Grid": {"cell": {"x": 80, "y": 60}, "rows": 1, "align": 1}})", "30,0 80x60; 110,0 80x60; 190,0 80x60; "},
  };
  for (const auto& [group, expected] : cases) {
    SceneObject& made = Instantiate(std::string(R"({"name": "g", "components": )") + group + "}", *page);
    made.Add<Rectangle>().sizeDelta = Vector2{300, 200};
    AddArea(made, {50, 20});
    AddArea(made, {30, 40}).rectangle()->pivot = Vector2{0, 1};
    AddArea(made, {50, 20});
    RunFrames(1);
    EXPECT_EQ(Areas(made), expected) << group;
    made.Destroy();
  }
}

TEST_F(LayoutTest, HiddenAndUnplacedChildrenTakeNoSpace) {
  SceneObject& column = AddArea(*page, {100, 0});
  column.Add<engine::Column>();
  column.Add<engine::FitContent>();
  SceneObject* rows[5];
  for (SceneObject*& row : rows) row = &AddArea(column, {100, 10});
  RunFrames(1);
  EXPECT_EQ(column.rectangle()->rect().height, 50);
  rows[0]->SetActive(false);
  rows[1]->rectangle()->unplaced = true;
  rows[2]->Destroy();
  EXPECT_EQ(column.children().size(), 4u);
  AddArea(column, {100, 25});
  engine::Arrange(column);  // lays out the column without waiting for the next frame
  EXPECT_EQ(column.rectangle()->rect().height, 45);
  EXPECT_EQ(Area(*rows[4]), "0,10 100x10");
}

TEST_F(LayoutTest, NestedGroupsSettleInOneFrame) {
  SceneObject& list = AddArea(*page, {400, 0});
  list.Add<engine::Column>().stretch = true;
  list.Add<engine::FitContent>();
  SceneObject &row = AddArea(list, {0, 0}), &last = AddArea(list, {0, 10});
  row.Add<engine::Row>().share = true;
  row.Add<engine::FitContent>();
  SceneObject& text = AddArea(row, {0, 0});
  auto& label = text.Add<Label>();
  text.Add<engine::FitContent>();
  label.text = "one";
  RunFrames(1);
  const float line = text.rectangle()->rect().height;
  EXPECT_EQ(text.rectangle()->rect().width, 400);
  label.text = "one\ntwo\nthree";
  RunFrames(1);
  EXPECT_GT(text.rectangle()->rect().height, line * 2.5f);
  EXPECT_EQ(list.rectangle()->rect().height, text.rectangle()->rect().height + 10);
  EXPECT_EQ(WorldPosition(last).y, WorldPosition(list).y - list.rectangle()->rect().height / 2 + 5)
      << "`last`, which is 10 high, must be at the bottom of the list";
}

TEST_F(LayoutTest, ContradictorySizesAreReported) {
  SceneObject& row = AddArea(*page, {300, 100});
  row.Add<engine::Row>().share = true;
  SceneObject& text = AddArea(row, {0, 0});
  text.Add<Label>().text = "text";
  text.Add<engine::FitContent>().width = true;
  tests::ExpectFault("does not settle");
  RunFrames(1);
}

TEST_F(LayoutTest, AnUnchangedLayoutCausesNoVisibleChange) {
  SceneObject& column = AddArea(*page, {100, 0});
  column.Add<engine::Column>();
  column.Add<engine::FitContent>();
  AddArea(column, {33.3f, 10.1f});
  AddArea(column, {100.7f, 10.3f});
  RunFrames(2);
  const unsigned changes = engine::visible_change_count;
  RunFrames(3);
  EXPECT_EQ(engine::visible_change_count, changes);
}

// ---- scroll views ----

struct ScrollTest : LayoutTest {
  static constexpr bool Horizontal = true, Vertical = false;
  // Adds a scroll view of 300 x 300. `content_size` and `pivot` are those of its content.
  ScrollView& AddView(SceneObject& parent, bool horizontal, Vector2 content_size, Vector2 pivot) {
    SceneObject& made = AddArea(parent, {300, 300}, "view");
    made.Add<Picture>();
    SceneObject& content = AddArea(made, content_size);
    content.rectangle()->anchorMin = content.rectangle()->anchorMax = content.rectangle()->pivot = pivot;
    auto& view = made.Add<ScrollView>();
    view.content = content.rectangle();
    view.horizontal = horizontal;
    view.vertical = !horizontal;
    return view;
  }
  // Presses at `from`, moves the pointer by one of the `steps` in each frame, and releases it. The first step only
  // begins the drag, so the content scrolls from the second step on.
  static void Drag(Vector2 from, std::initializer_list<Vector2> steps) {
    Input::Press(from);
    RunFrames(1, 0.02f);
    for (const Vector2 step : steps) {
      Input::Move(from = from + step);
      RunFrames(1, 0.02f);
    }
    Input::Release(from);
    RunFrames(1, 0.02f);
  }
  Vector2 middle = engine::Device::screen * 0.5f;
};

TEST_F(ScrollTest, ThePositionIsAFractionFromTheBottomAndMatchesTheScrollbar) {
  SceneObject& made = Instantiate(R"({"name": "view", "components": {"Rectangle": {"sizeDelta": {"x": 300, "y": 300}},
    "ScrollView": {"content": "content", "bar": "bar"}}, "children": [
    {"name": "content", "components": {"Rectangle": {"sizeDelta": {"x": 300, "y": 1300}, "pivot": {"x": 0.5, "y": 1},
      "anchorMin": {"x": 0.5, "y": 1}, "anchorMax": {"x": 0.5, "y": 1}}}},
    {"name": "bar", "components": {"Rectangle": {}, "Scrollbar": {}}}]})",
      *page);
  auto& view = *made.Get<ScrollView>();
  const SceneObject& content = view.content->object();
  std::vector<float> notified;
  view.Changed.Add({&view, [&](Vector2 position) { notified.push_back(position.y); }});
  RunFrames(1);
  EXPECT_EQ(view.position().y, 1);
  EXPECT_EQ(view.bar->value(), 1);
  view.SetVerticalPosition(0.25f);
  EXPECT_EQ(content.position->y, 750);
  // Invalid positions are ignored.
  view.SetVerticalPosition(std::nanf(""));
  view.SetPosition({0, std::numeric_limits<float>::infinity()});
  EXPECT_EQ(content.position->y, 750);
  RunFrames(2);
  EXPECT_EQ(view.bar->value(), 0.25f);
  view.bar->Set(0);
  EXPECT_EQ(content.position->y, 1000);
  // Beyond its end, the content returns to the end.
  view.SetVerticalPosition(1.1f);
  EXPECT_NEAR(view.position().y, 1.1f, 1e-5f);
  RunFrames(60, 0.02f);
  EXPECT_NEAR(view.position().y, 1, 1e-5f);
  EXPECT_EQ(notified[0], 1);
  EXPECT_EQ(notified[1], 0.25f);
  // If the content fits into the view, it can't be scrolled.
  view.content->SetSize({300, 200});
  view.SetVerticalPosition(0.3f);
  RunFrames(60, 0.02f);
  EXPECT_NEAR(content.position->y, 0, 0.01f);
  EXPECT_EQ(view.position().y, 1);
}

TEST_F(ScrollTest, ADragScrollsTheContentWhichGlidesOn) {
  auto& view = AddView(*page, Vertical, {300, 5000}, {0.5f, 1});
  RunFrames(1);
  const SceneObject& content = view.content->object();
  Drag(middle, {{0, 20}, {0, 30}, {0, 30}, {0, 30}});
  const float y_at_release = content.position->y;
  EXPECT_GE(y_at_release, 90);
  RunFrames(5, 0.02f);
  const float y_after_gliding = content.position->y;
  EXPECT_GT(y_after_gliding, y_at_release + 20);
  view.StopMoving();
  RunFrames(5, 0.02f);
  EXPECT_EQ(content.position->y, y_after_gliding);
  view.glides = false;
  Drag(middle, {{0, 20}, {0, 30}, {0, 30}, {0, 30}});
  EXPECT_EQ(content.position->y, y_after_gliding + 90);
  view.glides = true;

  Drag(middle, {{0, 20}, {0, 30}, {0, 0}, {0, 0}, {0, 0}, {0, 0}, {0, 0}, {0, 0}, {0, 0}, {0, 0}, {0, 0}, {0, 0},
                   {0, 0}, {0, 0}});
  const float y_after_rest = content.position->y;
  RunFrames(10, 0.02f);
  // The content hardly glides if the finger has rested before it is lifted.
  EXPECT_NEAR(content.position->y, y_after_rest, 20);
}

TEST_F(ScrollTest, ContentThatIsDraggedBeyondItsEndReturns) {
  auto& view = AddView(*page, Vertical, {300, 5000}, {0.5f, 1});
  RunFrames(1);
  const SceneObject& content = view.content->object();
  Drag(middle, {{0, -20}, {0, -200}});
  EXPECT_LT(content.position->y, -50);
  EXPECT_GT(content.position->y, -200);  // beyond its end position, the content moves less than the finger
  RunFrames(60, 0.02f);
  EXPECT_NEAR(content.position->y, 0, 0.01f);
}

TEST_F(ScrollTest, ADisabledViewDoesNotScroll) {
  auto& view = AddView(*page, Vertical, {300, 5000}, {0.5f, 1});
  RunFrames(1);
  view.SetEnabled(false);
  Drag(middle, {{0, 20}, {0, 100}});
  EXPECT_NEAR(view.content->object().position->y, 0, 0.01f);
}

TEST_F(ScrollTest, TheDirectionOfADragDecidesWhetherTheListOrThePagerScrolls) {
  auto& pager = AddView(*page, Horizontal, {1500, 300}, {0, 0.5f});
  auto& list = AddView(pager.content->object(), Vertical, {300, 1000}, {0.5f, 1});
  list.object().rectangle()->anchorMin = list.object().rectangle()->anchorMax = list.object().rectangle()->pivot =
      Vector2{0, 0.5f};
  RunFrames(1);
  const auto scrolled_views = [&](std::initializer_list<Vector2> steps) -> std::string {
    pager.SetHorizontalPosition(0);
    list.SetVerticalPosition(1);
    pager.StopMoving();
    list.StopMoving();
    Drag(middle, steps);
    return std::string(pager.content->object().position->x < -20 ? "pager" : "") +
           (list.content->object().position->y > 20 ? "list" : "");
  };
  EXPECT_EQ(scrolled_views({{-20, 15}, {-50, 50}}), "pager");
  EXPECT_EQ(scrolled_views({{-15, 20}, {-50, 50}}), "list");
  EXPECT_EQ(scrolled_views({{-20, 20}, {-50, 50}}), "list");
}

TEST_F(ScrollTest, ADragScrollsTheInnermostViewThatCanStillScroll) {
  auto& page_view = AddView(*page, Vertical, {300, 1000}, {0.5f, 1});
  auto& list = AddView(page_view.content->object(), Vertical, {300, 600}, {0.5f, 1});
  page_view.glides = list.glides = false;
  RunFrames(1);
  const auto scrolled_views = [&](float list_height, float list_position, float distance) -> std::string {
    list.content->SetSize({300, list_height});
    page_view.SetVerticalPosition(0.5f);
    list.SetVerticalPosition(list_position);
    const float page_before = page_view.position().y, list_before = list.position().y;
    Drag(middle, {{0, distance}, {0, distance}});
    return std::string(list.position().y != list_before ? "list" : "") +
           (page_view.position().y != page_before ? "page" : "");
  };
  EXPECT_EQ(scrolled_views(600, 1, 20), "list");
  EXPECT_EQ(scrolled_views(600, 1, -20), "page") << "the list is at its beginning";
  EXPECT_EQ(scrolled_views(600, 0, 20), "page") << "the list is at its end";
  EXPECT_EQ(scrolled_views(200, 1, 20), "page") << "all of the list is visible";
}
