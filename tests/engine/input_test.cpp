#include "engine/device.h"
#include "engine/widgets.h"
#include "tests/support.h"

using engine::Input, engine::Key, engine::PointerEvent;
using tests::RunFrames, tests::Scene;

static std::string events;
static std::string TakeEvents() { return std::exchange(events, ""); }
static void Record(const Component& component, const std::string& event) {
  events += component.object().name + " " + event + "; ";
}

struct Pressable : Component, engine::PointerTarget, engine::KeyTarget {
  void OnPress(const PointerEvent&) override { Record(*this, "press"); }
  void OnRelease(const PointerEvent&) override { Record(*this, "release"); }
  void OnClick(const PointerEvent&) override { Record(*this, "click"); }
  void OnLongPress(const PointerEvent&) override { Record(*this, "long press"); }
  void OnSelected(bool selected) override { Record(*this, selected ? "selected" : "deselected"); }
};
COMPONENT(Pressable, Component) {}

struct Draggable : Component, engine::DragTarget {
  void OnBeginDrag(const PointerEvent& event) override {
    Record(*this, "begin " + std::to_string(static_cast<int>(event.delta.x)));
    // Makes the dragged object untouchable, so that the pointer finds the drop area below it.
    if (const Ref picture = object().Get<Picture>()) picture->touchable = false;
  }
  void OnDrag(const PointerEvent& event) override {
    Record(*this, "drag " + std::to_string(static_cast<int>(event.delta.x)));
  }
  void OnEndDrag(const PointerEvent& event) override {
    Record(*this, "end " + std::to_string(static_cast<int>(event.delta.x)));
  }
};
COMPONENT(Draggable, Component) {}

struct DropArea : Component, engine::HoverTarget, engine::DropTarget {
  void OnEnter(const PointerEvent& event) override {
    Record(*this, event.dragged ? "enter with " + event.dragged->name : "enter");
  }
  void OnExit(const PointerEvent&) override { Record(*this, "exit"); }
  void OnDrop(const PointerEvent& event) override { Record(*this, "drop " + event.dragged->name); }
};
COMPONENT(DropArea, Component) {}

struct InputTest : testing::Test {
  InputTest() { TakeEvents(); }
  SceneObject& Add(SceneObject& parent, std::string name, Vector2 at, Vector2 size = {100, 100}) {
    SceneObject& made = parent.AddChild(std::move(name));
    made.Add<Rectangle>().sizeDelta = size;
    made.Add<Picture>();
    made.position = Vector3{at.x, at.y, 0};
    return made;
  }
  SceneObject& Add(std::string name, Vector2 at, Vector2 size = {100, 100}) {
    return Add(*page, std::move(name), at, size);
  }
  static Vector2 PositionOf(const SceneObject& object) {
    const Vector3 place = WorldPosition(object);
    return {place.x, place.y};
  }
  static std::string TapAndTakeEvents(const SceneObject& object) {
    Input::Tap(object);
    RunFrames(2, Input::DoublePress);  // so that the next press doesn't count as the second one of a double press
    return TakeEvents();
  }

  Scene page{R"({"name": "page", "components": {"Canvas": {}}})"};  // positions on it are also positions on the screen
};

TEST_F(InputTest, OnlyTheTopmostTouchableObjectGetsThePress) {
  SceneObject &below = Add("below", {0, 0}), &above = Add("above", {0, 0}, {50, 50});
  SceneObject& text = Add(above, "text", {0, 0});
  int pressed = 0;
  below.Add<Button>().Clicked.Add({&below, [&] { ++pressed; }});
  above.Add<Pressable>();
  RunFrames(1);

  EXPECT_EQ(TapAndTakeEvents(below), "above selected; above press; above release; above click; ");
  EXPECT_EQ(TapAndTakeEvents(text), "above press; above release; above click; ");
  EXPECT_EQ(pressed, 0);

  // Each of these conditions lets presses through to `below`.
  auto& fade = above.Add<engine::Fade>();
  auto& inner = above.Add<Canvas>();
  const std::pair<const char*, std::function<void(bool)>> conditions[] = {
      {"no target",
          [&](bool on) {
    above.Get<Pressable>()->SetEnabled(!on);
    above.Get<Picture>()->touchable = !on;
    text.Get<Picture>()->touchable = !on;
  }},
      {"hidden", [&](bool on) { above.SetActive(!on); }},
      {"other order", [&](bool on) { below.SetSiblingIndex(on ? 1 : 0); }},
      {"untouchable fade", [&](bool on) { fade.touchable = !on; }},
      {"untouchable canvas", [&](bool on) { inner.touchable = !on; }},
      {"disabled canvas", [&](bool on) { inner.SetEnabled(!on); }},
  };
  for (const auto& [name, set] : conditions) {
    pressed = 0;
    set(true);
    TapAndTakeEvents(below);
    EXPECT_EQ(pressed, 1) << name;
    set(false);
    TapAndTakeEvents(below);
    EXPECT_EQ(pressed, 1) << name;
  }
}

TEST_F(InputTest, AQuickSecondTapDoesNotClickAnObjectThatTheFirstTapRevealed) {
  SceneObject &below = Add("below", {0, 0}), &above = Add("above", {40, 0}), &beside = Add("beside", {200, 0});
  for (SceneObject* object : {&below, &above, &beside}) object->Add<Pressable>();
  const Vector2 original_size = engine::Device::screen;
  // After the first tap, `above` disappears or appears. The last case uses a larger screen, on which the two taps of a
  // double press can be farther apart.
  for (const auto& [shows_above, screen_scale] : {std::pair(false, 1.f), {true, 1.f}, {true, 2.f}}) {
    engine::Device::SetScreen(original_size * screen_scale);
    RunFrames(1);
    // Taps the middle of `below`, a point that `above` also covers. Then shows or hides `above`. After `frames` frames,
    // taps `target`, and returns whether this second tap was a click.
    const auto second_press_clicks = [&](const SceneObject& target, int frames, float seconds_per_frame) {
      above.SetActive(!shows_above);
      RunFrames(2, Input::DoublePress);  // so that the next tap isn't the second one of a double press
      Input::Tap(below);
      RunFrames(1);
      above.SetActive(shows_above);
      TakeEvents();
      RunFrames(frames - 1, seconds_per_frame);
      Input::Tap(target);
      RunFrames(1, seconds_per_frame);
      return TakeEvents().find("click") != std::string::npos;
    };
    EXPECT_FALSE(second_press_clicks(below, 2, 0.1f));
    EXPECT_FALSE(second_press_clicks(above, 2, 0.1f));
    EXPECT_FALSE(second_press_clicks(below, 1, 1))
        << "a tap in the very next frame must not click, even if that frame lasts 1 second";
    EXPECT_TRUE(second_press_clicks(below, 3, 0.2f)) << "the player can see the change by now";
    EXPECT_TRUE(second_press_clicks(beside, 2, 0.1f));
  }
  engine::Device::SetScreen(original_size);
  RunFrames(1);
}

// Just after a click, a press can't click another object, but it can still begin a drag. For example, a player taps a
// card's tooltip to close it, and immediately drags the card under the tooltip.
TEST_F(InputTest, ADragSoonAfterAClickStillBegins) {
  SceneObject &below = Add("below", {0, 0}), &above = Add("above", {0, 0});
  below.Add<Draggable>();
  below.Add<Pressable>();
  above.Add<Pressable>();
  const Vector2 place = Input::ScreenCenter(above);
  Input::Tap(above);
  RunFrames(1);
  above.SetActive(false);
  TakeEvents();
  Input::Press(place);
  Input::Move(place + Vector2{50, 0});
  RunFrames(1);
  EXPECT_EQ(TakeEvents(), "below begin 50; below drag 50; above deselected; ");
  Input::Release(place);
  RunFrames(1);
}

TEST_F(InputTest, CanvasOrderAndClippingDecideWhatIsTouched) {
  Add("a", {0, 0}).Add<Pressable>();
  Scene other(R"({"name": "other", "components": {"Canvas": {"sorting": -1}}})");
  SceneObject &window = Add(*other, "window", {0, 0}, {200, 200}), &b = Add(window, "b", {0, 0}, {400, 400});
  b.Add<Pressable>();
  window.Add<engine::Clip>();
  RunFrames(1);
  const Vector2 middle = PositionOf(b);
  EXPECT_EQ(Input::TouchableAt(middle)->name, "a");
  EXPECT_EQ(Input::TouchableAt(middle + Vector2{90, 0})->name, "b");
  EXPECT_EQ(Input::TouchableAt(middle + Vector2{150, 0}), nullptr);
  other->Get<Canvas>()->sorting = 1;
  RunFrames(1);
  EXPECT_EQ(Input::TouchableAt(middle)->name, "b");
}

TEST_F(InputTest, DraggingAButtonReleasesTheButtonAndDragsItsParent) {
  SceneObject &card = Add("card", {0, 0}, {300, 300}), &button = Add(card, "button", {0, 0});
  SceneObject& drop_area = Add("area", {400, 0});
  card.Add<Draggable>();
  button.Add<Pressable>();
  drop_area.Add<DropArea>();
  card.SetSiblingIndex(1);
  RunFrames(1);
  const Vector2 from = PositionOf(button);

  // A movement by 6 is too short for a drag, so the button is clicked.
  Input::Press(from);
  RunFrames(1);
  Input::Move(from + Vector2{6, 0});
  RunFrames(1);
  Input::Release(from + Vector2{6, 0});
  RunFrames(1);
  EXPECT_EQ(TakeEvents(), "button selected; button press; button release; button click; ");

  // A movement by 12 is a drag.
  Input::Press(from);
  Input::Move(from + Vector2{6, 0});
  RunFrames(1);
  Input::Move(from + Vector2{12, 0});
  RunFrames(1);
  EXPECT_EQ(TakeEvents(), "button press; button release; card begin 12; card drag 12; ");
  Input::Move(PositionOf(drop_area) + Vector2{-20, 0});
  Input::Move(PositionOf(drop_area));  // the two movements of this frame count as one
  RunFrames(1);
  EXPECT_EQ(TakeEvents(), "area enter with card; card drag 388; ");
  EXPECT_EQ(Input::Movement().x, 388);
  Input::Release(PositionOf(drop_area));
  RunFrames(1);
  EXPECT_EQ(TakeEvents(), "area drop card; card end 388; area exit; ");
  EXPECT_EQ(Input::Movement().x, 0);
  EXPECT_TRUE(Input::ReleasedThisFrame());
}

TEST_F(InputTest, AHiddenObjectStillGetsTheEndOfItsDrag) {
  SceneObject& card = Add("card", {0, 0});
  card.Add<Draggable>();
  card.Add<Pressable>();
  card.Add<DropArea>();
  RunFrames(1);
  Input::Press(PositionOf(card));
  Input::Move(PositionOf(card) + Vector2{20, 0});
  RunFrames(1);
  EXPECT_EQ(TakeEvents(), "card enter; card selected; card press; card begin 20; card exit; card drag 20; ");
  card.SetActive(false);
  RunFrames(1);
  Input::Move(PositionOf(card) + Vector2{30, 0});
  RunFrames(3);
  Input::Release(PositionOf(card) + Vector2{30, 0});
  RunFrames(1);
  EXPECT_EQ(TakeEvents(), "card deselected; card drag 10; card release; card end 0; ");

  card.SetActive(true);
  Input::Press(PositionOf(card));
  RunFrames(1);
  card.Destroy();
  Input::Release({});  // must cause no error, although the pressed object no longer exists
  RunFrames(1);
}

TEST_F(InputTest, ALongPressNeedsAPointerAtRest) {
  SceneObject& button = Add("button", {0, 0});
  button.Add<Pressable>();
  RunFrames(1);
  const auto hold = [&](Vector2 offset) {
    Input::Press(PositionOf(button));
    RunFrames(1);
    TakeEvents();
    Input::Move(PositionOf(button) + offset);
    RunFrames(8);
    Input::Release(PositionOf(button) + offset);
    RunFrames(1);
    return TakeEvents();
  };
  EXPECT_EQ(hold({5, 0}), "button long press; button release; button click; ");
  EXPECT_EQ(hold({40, 0}), "button release; button click; ");
  EXPECT_EQ(hold({400, 0}), "button release; ");
}

TEST_F(InputTest, APressSelectsTheTouchedObject) {
  SceneObject &a = Add("a", {0, 0}), &b = Add("b", {200, 0}), &other = Add("other", {400, 0});
  a.Add<Pressable>();
  b.Add<Pressable>();
  RunFrames(1);
  TapAndTakeEvents(a);
  EXPECT_EQ(Input::Selected(), &a);
  TapAndTakeEvents(b);
  EXPECT_EQ(Input::Selected(), &b);
  b.SetActive(false);
  EXPECT_EQ(Input::Selected(), nullptr);
  b.SetActive(true);
  TapAndTakeEvents(b);
  TapAndTakeEvents(other);
  EXPECT_EQ(Input::Selected(), nullptr);
}

// Counts how often the space key goes down and up, separately in OnFrame and in OnFixedStep. Also counts the presses of
// the pointer.
struct Polling : Component {
  struct Counts {
    int down_in_frames, down_in_steps, up_in_frames, up_in_steps, presses;
  } counts{};
  void OnFrame() override {
    counts.down_in_frames += Input::WentDown(Key::Space);
    counts.up_in_frames += Input::WentUp(Key::Space);
    counts.presses += Input::PressedThisFrame();
  }
  void OnFixedStep() override {
    counts.down_in_steps += Input::WentDown(Key::Space);
    counts.up_in_steps += Input::WentUp(Key::Space);
  }
};
COMPONENT(Polling, Component) {}

TEST_F(InputTest, PollingFindsEachPressAndReleaseExactlyOnce) {
  auto& polling = page->Add<Polling>();
  for (const float elapsed : {0.005f, 0.02f, 0.07f}) {
    polling.counts = {};
    for (int i = 0; i < 3; ++i) {
      Input::KeyDown(Key::Space);
      if (i == 1) Input::KeyUp(Key::Space);  // a key can go down and up within one frame
      Input::Press({});
      RunFrames(9, elapsed);
      Input::KeyUp(Key::Space);
      Input::Release({});
      RunFrames(9, elapsed);
    }
    EXPECT_EQ(polling.counts.down_in_frames, 3);
    EXPECT_EQ(polling.counts.down_in_steps, 3);
    EXPECT_EQ(polling.counts.up_in_frames, 3);
    EXPECT_EQ(polling.counts.up_in_steps, 3);
    EXPECT_EQ(polling.counts.presses, 3);
  }
}
