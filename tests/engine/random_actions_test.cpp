// A stress test of the engine: objects with all kinds of components perform random actions on each other in their
// callbacks, while they are drawn and receive random input. The engine must neither crash nor report an unexpected
// fault. The environment variable ROUNDS sets the number of rounds (20 if it isn't set), and SEED the random seed of
// the first round.
#include <array>
#include <random>

#include <fmt/format.h>

#include "engine/animator.h"
#include "engine/audio.h"
#include "engine/camera.h"
#include "engine/device.h"
#include "engine/figure.h"
#include "engine/particles.h"
#include "engine/skeleton.h"
#include "engine/widgets.h"
#include "engine/window.h"
#include "tests/support.h"

using engine::Input;

namespace {

// Performs random actions on random objects. Each action is one that game code is allowed to perform at any time.
class RandomActions {
 public:
  static inline RandomActions* current = nullptr;

  explicit RandomActions(unsigned seed) : random_(seed), root_(&SceneObject::Root().AddChild("test")) {
    current = this;
  }
  ~RandomActions() {
    current = nullptr;
    root_->Destroy();
    for (int key = 0; key < KeyCount; ++key) Input::KeyUp(static_cast<engine::Key>(key));
    Input::Release({});
    Motion::KillAll();
    engine::RunFrame(0);
  }

  void RunFrames(int frames) {
    for (; frames > 0; --frames) {
      remaining_actions_ = 60;
      while (RandomBelow(3)) engine::Guarded([&] { Act(); });
      if (RandomBelow(2)) SendRandomInput();
      engine::RunFrame(RandomBelow(8) ? 0.02f : 0.7f);
    }
  }

  void Act();

 private:
  static constexpr int KeyCount = static_cast<int>(engine::Key::Tab) + 1;
  int RandomBelow(int below) { return static_cast<int>(random_() % static_cast<unsigned>(below)); }
  float RandomFraction() { return static_cast<float>(RandomBelow(1000)) / 1000; }

  SceneObject& RandomObject() {
    std::erase(objects_, nullptr);
    return objects_.empty() ? *root_ : *objects_[RandomBelow(static_cast<int>(objects_.size()))];
  }
  Component* RandomComponent(const SceneObject& object) {
    const auto& components = object.components();
    return components.empty() ? nullptr : components[RandomBelow(static_cast<int>(components.size()))].get();
  }
  template <class T>
  Ref<T> FindRandom() {
    for (int i = 0; i < 20; ++i)
      if (const Ref found = RandomObject().Get<T>()) return found;
    return nullptr;
  }
  Vector2 RandomPosition() {
    return {RandomFraction() * engine::Device::screen.x, RandomFraction() * engine::Device::screen.y};
  }

  void RememberTree(SceneObject& root) {
    objects_.emplace_back(&root);
    for (SceneObject* child : root.children()) RememberTree(*child);
  }
  Action<> ActionCallback() {
    return {&RandomObject(), [] {
      if (current) current->Act();
    }};
  }

  void AddRandomObject(SceneObject& parent);
  void SendRandomInput();
  void StartRandomMotion(SceneObject& object);
  void ControlRandomly(Motion& motion);
  void UseComponent(SceneObject& object);

  std::mt19937 random_;
  Ref<SceneObject> root_;
  std::vector<Ref<SceneObject>> objects_;
  std::vector<Ref<Motion>> motions_;
  int remaining_actions_ = 0;  // how many more actions are allowed in this frame
  int nesting_depth_ = 0;      // how many actions are running: a callback during an action can start another action
};

}  // namespace

// Performs a random action in each of its callbacks.
struct ActingComponent : Component,
                         engine::PointerTarget,
                         engine::DragTarget,
                         engine::DropTarget,
                         engine::HoverTarget,
                         engine::KeyTarget,
                         engine::StateBehaviour {
  static void ActRandomly() {
    if (RandomActions::current) RandomActions::current->Act();
  }
  void OnAct() { ActRandomly(); }
  Routine Wait(int wait_type) {
    engine::Finally done{{this, [] { ActRandomly(); }}};
    for (int i = 0; i < 3; ++i) {
      if (wait_type == 0) co_await NextFrame{};
      if (wait_type == 1) co_await Seconds{0.05f};
      if (wait_type == 2) co_await engine::EndOfFrame{};
      if (wait_type == 3) co_await engine::NextFixedStep{};
      if (wait_type > 3) co_await Wait(wait_type - 4);  // the same waits, in a nested routine
      ActRandomly();
    }
  }

  void OnCreated() override { ActRandomly(); }
  void OnShown() override { ActRandomly(); }
  void OnStart() override { ActRandomly(); }
  void OnFixedStep() override { ActRandomly(); }
  void OnFrame() override { ActRandomly(); }
  void OnAnimate() override { ActRandomly(); }
  void OnLateFrame() override { ActRandomly(); }
  void OnHidden() override { ActRandomly(); }
  void OnDestroyed() override { ActRandomly(); }
  void OnPress(const engine::PointerEvent&) override { ActRandomly(); }
  void OnRelease(const engine::PointerEvent&) override { ActRandomly(); }
  void OnClick(const engine::PointerEvent&) override { ActRandomly(); }
  void OnLongPress(const engine::PointerEvent&) override { ActRandomly(); }
  void OnGrab(const engine::PointerEvent&) override { ActRandomly(); }
  void OnBeginDrag(const engine::PointerEvent&) override { ActRandomly(); }
  void OnDrag(const engine::PointerEvent&) override { ActRandomly(); }
  void OnEndDrag(const engine::PointerEvent&) override { ActRandomly(); }
  void OnDrop(const engine::PointerEvent&) override { ActRandomly(); }
  void OnEnter(const engine::PointerEvent&) override { ActRandomly(); }
  void OnExit(const engine::PointerEvent&) override { ActRandomly(); }
  void OnSelected(bool) override { ActRandomly(); }
  void OnKey(engine::Key) override { ActRandomly(); }
  void OnText(const std::string&) override { ActRandomly(); }
  void OnStateEntered(Animator&) override { ActRandomly(); }
  void OnStateFrame(Animator&) override { ActRandomly(); }
  void OnStateLeft(Animator&) override { ActRandomly(); }
};
COMPONENT(ActingComponent, Component) { CALLS(OnAct) }

namespace {

// AddRandomObject gives each new object one of these sets, and also a Rectangle and an ActingComponent.
constexpr const char* ComponentSets[] = {
    R"("Canvas": {})",
    R"("Canvas": {"mode": 1}, "Picture": {})",
    R"("Canvas": {"mode": 2, "sorting": 1}, "Picture": {}, "Figure": {})",
    R"("Camera": {})",
    R"("Picture": {"fillFrom": 4, "fill": 0.7}, "PointerTrigger": {"press": "OnAct", "release": "OnAct", "click": "OnAct"})",
    R"("Picture": {}, "DragTrigger": {"beginDrag": "OnAct", "drag": "OnAct", "endDrag": "OnAct"}, "Shadow": {})",
    R"("Picture": {}, "HoverTrigger": {"enter": "OnAct", "exit": "OnAct"}, "Dissolve": {"factor": 0.5})",
    R"("Label": {"text": "<b>words</b> and more"}, "FitContent": {"width": true}, "Fade": {"alpha": 0.5})",
    R"("Row": {}, "FitContent": {}, "Clip": {})",
    R"("Column": {"stretch": true}, "ToggleGroup": {})",
    R"("Grid": {"columns": 2})",
    R"("Button": {"calls": "OnAct"})",
    R"("Toggle": {"calls": "OnAct"})",
    R"("Slider": {"calls": "OnAct"})",
    R"("Scrollbar": {"calls": "OnAct"})",
    R"("ScrollView": {"calls": "OnAct"})",
    R"("TextInput": {"calls": "OnAct", "submits": "OnAct"})",
    R"("Dropdown": {"options": ["a", "b", "c"], "calls": "OnAct"})",
    R"("AudioSource": {"loop": true})",
    R"("Particles": {"rate": 100, "bursts": [{"count": 5}], "lifetime": [0.2], "pull": 50, "target": "."})",
    R"("Picture": {}, "Skeleton": {"animation": "a", "animations": {"a": {"loop": true, "parts": {".": {"position": [[0, 0], [0.1, 5]],
       "color": [[0, 0.5]]}}}, "b": {"blend": 0.1, "parts": {".": {"scale": [[0, 1], [0.1, 2]], "active": [[0, 1], [0.1, 0]]}}}}})",
    R"("Picture": {}, "Animator": {"triggers": ["GO"], "states": {"a": {"behaviour": ".", "next": [{"to": "b", "when": ["GO"]}]},
       "b": {"behaviour": ".", "next": [{"to": "a", "atEnd": true}]}}, "animations": {"a": {"loop": true, "length": 0.1,
       "events": [{"time": 0.05, "name": "OnAct"}]}, "b": {"parts": {".": {"active": [[0, 1], [0.1, 0], [0.2, 1]]}},
       "events": [{"time": 0.1, "name": "OnAct"}]}}})",
};

void RandomActions::AddRandomObject(SceneObject& parent) {
  static const std::vector<std::shared_ptr<engine::Template>> templates = [] {
    std::vector<std::shared_ptr<engine::Template>> made;
    for (const char* components : ComponentSets)
      made.push_back(engine::Template::Parse(
          fmt::format(
              R"({{"name": "one", "components": {{"Rectangle": {{}}, {}, "ActingComponent": {{}}}}}})", components),
          /*path=*/components));  // the path is only shown in error messages
    return made;
  }();
  constexpr size_t MaxObjects = 120;
  if (objects_.size() < MaxObjects)
    RememberTree(templates[RandomBelow(static_cast<int>(templates.size()))]->Instantiate(parent));
}

void RandomActions::SendRandomInput() {
  switch (RandomBelow(7)) {
    case 0: Input::Press(RandomPosition()); break;
    case 1: Input::Release(RandomPosition()); break;
    case 2: Input::KeyDown(static_cast<engine::Key>(RandomBelow(KeyCount))); break;
    case 3: Input::Text("word"); break;
    case 4: Input::Compose("ㅎ"); break;
    default: Input::Move(RandomPosition());
  }
}

void RandomActions::StartRandomMotion(SceneObject& object) {
  const float time = RandomBelow(4) ? 0.1f : 0;
  Motion* made = nullptr;
  switch (RandomBelow(4)) {
    case 0: made = &Motion::To(object, &SceneObject::position, {RandomFraction() * 100, 0, 0}, time); break;
    case 1: made = &Motion::Shake(object, time, 3); break;
    case 2: made = &Motion::Run(&object, time, [this](float) { ActionCallback()(); }); break;
    default: {
      made = &Motion::Sequence(&object);
      made->Append(Motion::X(RandomObject(), 5, time))
          .Join(Motion::Y(RandomObject(), 5, time).Delay(0.05f))
          .Append(ActionCallback());
      if (RandomBelow(2))
        made->Append(Motion::To(RandomObject(), &SceneObject::scale, {1, 1, 1}, time).Loops(2, LoopType::Yoyo));
    }
  }
  if (!RandomBelow(3)) made->Delay(0.05f);
  if (!RandomBelow(3)) made->Loops(RandomBelow(3) - 1, LoopType::Yoyo);
  made->AutoKill(RandomBelow(2)).OnStarted = ActionCallback();
  made->OnLoopComplete = ActionCallback();
  made->OnRewound = ActionCallback();
  made->OnComplete = ActionCallback();
  motions_.emplace_back(made);
}

void RandomActions::ControlRandomly(Motion& motion) {
  static constexpr void (Motion::* Controls[])() = {&Motion::Play, &Motion::PlayBackwards, &Motion::Pause,
      &Motion::Restart, &Motion::Rewind, &Motion::Complete, &Motion::Kill};
  (motion.*Controls[RandomBelow(static_cast<int>(std::size(Controls)))])();
}

// Uses one component of the object: opens its dropdown, plays its animation, and so on. If the object has none of these
// components, selects it for keyboard input, and changes the mode of its canvas, if there is one.
void RandomActions::UseComponent(SceneObject& object) {
  if (const Ref dropdown = object.Get<engine::Dropdown>()) {
    if (RandomBelow(2))
      dropdown->Open();
    else
      dropdown->Close();
  } else if (const Ref animator = object.Get<Animator>()) {
    if (RandomBelow(2))
      animator->SetTrigger("GO");
    else
      animator->Play(RandomBelow(2) ? "a" : "b");
  } else if (const Ref skeleton = object.Get<Skeleton>()) {
    skeleton->SetAnimation(RandomBelow(2) ? "a" : "b", RandomBelow(2));
  } else if (const Ref particles = object.Get<Particles>()) {
    if (RandomBelow(2))
      particles->Advance(0.1f);
    else
      particles->Emit(3);
  } else if (const Ref view = object.Get<ScrollView>()) {
    view->SetPosition({RandomFraction(), RandomFraction()});
  } else if (const Ref toggle = object.Get<Toggle>()) {
    toggle->Set(RandomBelow(2));
  } else if (const Ref slider = object.Get<engine::Slider>()) {
    slider->Set(RandomFraction());
  } else if (const Ref input = object.Get<TextInput>()) {
    input->Set("text");
  } else if (const Ref button = object.Get<Button>()) {
    button->Click();
  } else {
    if (const Ref canvas = object.Get<Canvas>()) canvas->mode = static_cast<Canvas::Mode>(RandomBelow(3));
    Input::Select(&object);
  }
}

bool IsInTree(const SceneObject& object, const SceneObject& root) {
  for (const SceneObject* ancestor = &object; ancestor; ancestor = ancestor->parent())
    if (ancestor == &root) return true;
  return false;
}

void RandomActions::Act() {
  if (remaining_actions_ <= 0 || nesting_depth_ > 6) return;
  --remaining_actions_;
  ++nesting_depth_;
  const engine::Finally done{{[] {
    if (current) --current->nesting_depth_;
  }}};
  SceneObject &object = RandomObject(), &other = RandomObject();
  switch (RandomBelow(21)) {  // actions with several numbers are chosen more often
    case 0:
    case 1: object.SetActive(true); break;
    case 2: object.SetActive(false); break;
    case 3:
      if (&object != &*root_) object.Destroy();
      break;
    case 4:
    case 5:
    case 6: AddRandomObject(object); break;
    case 7:
      if (objects_.size() < 60) RememberTree(engine::Instantiate(object, other));
      break;
    case 8:
    case 9:
      if (!IsInTree(other, object)) object.SetParent(other, RandomBelow(2));
      break;
    case 10: object.SetSiblingIndex(RandomBelow(5)); break;
    case 11:
    case 12:
      if (Component* component = RandomComponent(object)) component->SetEnabled(RandomBelow(3));
      break;
    case 13:
      if (Component* component = RandomComponent(object); component && component != object.rectangle().get())
        object.Remove(*component);
      break;
    case 14:
      if (const Ref component = FindRandom<ActingComponent>())
        (void)component->StartRoutine(component->Wait(RandomBelow(8)));
      break;
    case 15:
      if (Component* component = RandomComponent(object)) component->StopRoutines();
      break;
    case 16:
    case 17: StartRandomMotion(object); break;
    case 18:
      std::erase(motions_, nullptr);
      if (!motions_.empty()) ControlRandomly(*motions_[RandomBelow(static_cast<int>(motions_.size()))]);
      break;
    case 19: UseComponent(object); break;
    default: throw std::runtime_error("OnAct fails");  // the test ignores this fault, since its text contains "OnAct"
  }
}

}  // namespace

TEST(RandomActions, FromWithinCallbacksBreakNothing) {
  const auto read_variable = [](const char* name, unsigned fallback) {
    const char* given = std::getenv(name);
    return given ? static_cast<unsigned>(std::atoi(given)) : fallback;
  };
  // Random actions can cause three harmless faults: widgets whose sizes contradict each other, calls of OnAct that
  // fail, and dropdowns whose item was moved out of the list. Any other fault fails the test.
  engine::ErrorReported.Clear();
  engine::ErrorReported.Add({[](std::string fault) {
    if (!fault.starts_with("layout does not settle") && fault.find("OnAct") == fault.npos &&
        !fault.ends_with(" has lost its item"))
      tests::RecordFault(fault);
  }});
  engine::Window::OpenInMemory(200, 300);
  const unsigned first_seed = read_variable("SEED", 1);
  for (unsigned seed = first_seed; seed < first_seed + read_variable("ROUNDS", 20) && !HasFailure(); ++seed) {
    SCOPED_TRACE(fmt::format("SEED={}", seed));
    std::fprintf(stderr, "SEED=%u\n", seed);
    RandomActions(seed).RunFrames(200);
  }
  engine::Window::Close();
  engine::Device::SetScreen({1080, 1920});
}
