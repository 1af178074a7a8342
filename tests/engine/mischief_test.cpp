// Objects of every kind that change each other at random from within their callbacks, while they are drawn and touched.
// In the environment, MISCHIEF=N plays N rounds instead of the usual 20, and SEED=N begins with that seed.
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

// Does random things to random objects. Game code may do each of these things at any time.
class Mischief {
 public:
  static inline Mischief* current = nullptr;

  explicit Mischief(unsigned seed) : random_(seed), top_(&SceneObject::Root().AddChild("pit")) { current = this; }
  ~Mischief() {
    current = nullptr;
    top_->Destroy();
    for (int key = 0; key < Keys; ++key) Input::KeyUp(static_cast<engine::Key>(key));
    Input::Release({});
    Motion::KillAll();
    engine::RunFrame(0);
  }

  void Play(int frames) {
    for (; frames > 0; --frames) {
      acts_left_ = 60;
      while (Number(3)) engine::Guarded([&] { Act(); });
      if (Number(2)) Touch();
      engine::RunFrame(Number(8) ? 0.02f : 0.7f);
    }
  }

  void Act();

 private:
  static constexpr int Keys = static_cast<int>(engine::Key::Tab) + 1;
  int Number(int below) { return static_cast<int>(random_() % static_cast<unsigned>(below)); }
  float Fraction() { return static_cast<float>(Number(1000)) / 1000; }

  SceneObject& AnyObject() {
    std::erase(all_, nullptr);
    return all_.empty() ? *top_ : *all_[Number(static_cast<int>(all_.size()))];
  }
  Component* AnyComponent(const SceneObject& object) {
    const auto& components = object.components();
    return components.empty() ? nullptr : components[Number(static_cast<int>(components.size()))].get();
  }
  template <class T>
  Ref<T> FindAny() {
    for (int i = 0; i < 20; ++i)
      if (const Ref found = AnyObject().Get<T>()) return found;
    return nullptr;
  }
  Vector2 Place() { return {Fraction() * engine::Device::screen.x, Fraction() * engine::Device::screen.y}; }

  void Register(SceneObject& made) {
    all_.emplace_back(&made);
    for (SceneObject* child : made.children()) Register(*child);
  }
  Action<> AnotherAct() {
    return {&AnyObject(), [] {
      if (current) current->Act();
    }};
  }

  void Make(SceneObject& parent);
  void Touch();
  void Move(SceneObject& object);
  void Control(Motion& motion);
  void Use(SceneObject& object);

  std::mt19937 random_;
  Ref<SceneObject> top_;
  std::vector<Ref<SceneObject>> all_;
  std::vector<Ref<Motion>> motions_;
  int acts_left_ = 0, depth_ = 0;  // Acts that are left in this frame, and how deeply the current one is nested.
};

}  // namespace

struct Imp : Component,
             engine::PointerTarget,
             engine::DragTarget,
             engine::DropTarget,
             engine::HoverTarget,
             engine::KeyTarget,
             engine::StateBehaviour {
  static void Trick() {
    if (Mischief::current) Mischief::current->Act();
  }
  void OnTrick() { Trick(); }
  Routine Wait(int kind) {
    engine::Finally done{{this, [] { Trick(); }}};
    for (int i = 0; i < 3; ++i) {
      if (kind == 0) co_await NextFrame{};
      if (kind == 1) co_await Seconds{0.05f};
      if (kind == 2) co_await engine::EndOfFrame{};
      if (kind == 3) co_await engine::NextFixedStep{};
      if (kind > 3) co_await Wait(kind - 4);
      Trick();
    }
  }

  void OnCreated() override { Trick(); }
  void OnShown() override { Trick(); }
  void OnStart() override { Trick(); }
  void OnFixedStep() override { Trick(); }
  void OnFrame() override { Trick(); }
  void OnAnimate() override { Trick(); }
  void OnLateFrame() override { Trick(); }
  void OnHidden() override { Trick(); }
  void OnDestroyed() override { Trick(); }
  void OnPress(const engine::PointerEvent&) override { Trick(); }
  void OnRelease(const engine::PointerEvent&) override { Trick(); }
  void OnClick(const engine::PointerEvent&) override { Trick(); }
  void OnLongPress(const engine::PointerEvent&) override { Trick(); }
  void OnGrab(const engine::PointerEvent&) override { Trick(); }
  void OnBeginDrag(const engine::PointerEvent&) override { Trick(); }
  void OnDrag(const engine::PointerEvent&) override { Trick(); }
  void OnEndDrag(const engine::PointerEvent&) override { Trick(); }
  void OnDrop(const engine::PointerEvent&) override { Trick(); }
  void OnEnter(const engine::PointerEvent&) override { Trick(); }
  void OnExit(const engine::PointerEvent&) override { Trick(); }
  void OnSelected(bool) override { Trick(); }
  void OnKey(engine::Key) override { Trick(); }
  void OnText(const std::string&) override { Trick(); }
  void OnStateEntered(Animator&) override { Trick(); }
  void OnStateFrame(Animator&) override { Trick(); }
  void OnStateLeft(Animator&) override { Trick(); }
};
COMPONENT(Imp, Component) { CALLS(OnTrick) }

namespace {

constexpr const char* Kinds[] = {
    R"("Canvas": {})",
    R"("Canvas": {"mode": 1}, "Picture": {})",
    R"("Canvas": {"mode": 2, "sorting": 1}, "Picture": {}, "Figure": {})",
    R"("Camera": {})",
    R"("Picture": {"fillFrom": 4, "fill": 0.7}, "PointerTrigger": {"press": "OnTrick", "release": "OnTrick", "click": "OnTrick"})",
    R"("Picture": {}, "DragTrigger": {"beginDrag": "OnTrick", "drag": "OnTrick", "endDrag": "OnTrick"}, "Shadow": {})",
    R"("Picture": {}, "HoverTrigger": {"enter": "OnTrick", "exit": "OnTrick"}, "Dissolve": {"factor": 0.5})",
    R"("Label": {"text": "<b>words</b> and more"}, "FitContent": {"width": true}, "Fade": {"alpha": 0.5})",
    R"("Row": {}, "FitContent": {}, "Clip": {})",
    R"("Column": {"stretch": true}, "ToggleGroup": {})",
    R"("Grid": {"columns": 2})",
    R"("Button": {"calls": "OnTrick"})",
    R"("Toggle": {"calls": "OnTrick"})",
    R"("Slider": {"calls": "OnTrick"})",
    R"("Scrollbar": {"calls": "OnTrick"})",
    R"("ScrollView": {"calls": "OnTrick"})",
    R"("TextInput": {"calls": "OnTrick", "submits": "OnTrick"})",
    R"("Dropdown": {"options": ["a", "b", "c"], "calls": "OnTrick"})",
    R"("AudioSource": {"loop": true})",
    R"("Particles": {"rate": 100, "bursts": [{"count": 5}], "lifetime": [0.2], "pull": 50, "target": "."})",
    R"("Picture": {}, "Skeleton": {"animation": "a", "animations": {"a": {"loop": true, "parts": {".": {"position": [[0, 0], [0.1, 5]],
       "color": [[0, 0.5]]}}}, "b": {"blend": 0.1, "parts": {".": {"scale": [[0, 1], [0.1, 2]], "active": [[0, 1], [0.1, 0]]}}}}})",
    R"("Picture": {}, "Animator": {"triggers": ["GO"], "states": {"a": {"behaviour": ".", "next": [{"to": "b", "when": ["GO"]}]},
       "b": {"behaviour": ".", "next": [{"to": "a", "atEnd": true}]}}, "animations": {"a": {"loop": true, "length": 0.1,
       "events": [{"time": 0.05, "name": "OnTrick"}]}, "b": {"parts": {".": {"active": [[0, 1], [0.1, 0], [0.2, 1]]}},
       "events": [{"time": 0.1, "name": "OnTrick"}]}}})",
};

void Mischief::Make(SceneObject& parent) {
  static const std::vector<std::shared_ptr<engine::Template>> templates = [] {
    std::vector<std::shared_ptr<engine::Template>> made;
    for (const char* kind : Kinds)
      made.push_back(engine::Template::Parse(
          fmt::format(R"({{"name": "one", "components": {{"Rectangle": {{}}, {}, "Imp": {{}}}}}})", kind), kind));
    return made;
  }();
  constexpr size_t MaxObjects = 120;
  if (all_.size() < MaxObjects) Register(templates[Number(static_cast<int>(templates.size()))]->Instantiate(parent));
}

void Mischief::Touch() {
  switch (Number(7)) {
    case 0: return Input::Press(Place());
    case 1: return Input::Release(Place());
    case 2: return Input::KeyDown(static_cast<engine::Key>(Number(Keys)));
    case 3: return Input::Text("word");
    case 4: return Input::Compose("ㅎ");
    default: return Input::Move(Place());
  }
}

void Mischief::Move(SceneObject& object) {
  const float time = Number(4) ? 0.1f : 0;
  Motion* made = nullptr;
  switch (Number(4)) {
    case 0: made = &Motion::To(object, &SceneObject::position, {Fraction() * 100, 0, 0}, time); break;
    case 1: made = &Motion::Shake(object, time, 3); break;
    case 2: made = &Motion::Run(&object, time, [this](float) { AnotherAct()(); }); break;
    default: {
      made = &Motion::Sequence(&object);
      made->Append(Motion::X(AnyObject(), 5, time))
          .Join(Motion::Y(AnyObject(), 5, time).Delay(0.05f))
          .Append(AnotherAct());
      if (Number(2))
        made->Append(Motion::To(AnyObject(), &SceneObject::scale, {1, 1, 1}, time).Loops(2, LoopType::Yoyo));
    }
  }
  if (!Number(3)) made->Delay(0.05f);
  if (!Number(3)) made->Loops(Number(3) - 1, LoopType::Yoyo);
  made->AutoKill(Number(2)).OnStarted = AnotherAct();
  made->OnStepComplete = AnotherAct();
  made->OnRewound = AnotherAct();
  made->OnComplete = AnotherAct();
  motions_.emplace_back(made);
}

void Mischief::Control(Motion& motion) {
  static constexpr void (Motion::* Controls[])() = {&Motion::Play, &Motion::PlayBackwards, &Motion::Pause,
      &Motion::Restart, &Motion::Rewind, &Motion::Complete, &Motion::Kill};
  (motion.*Controls[Number(static_cast<int>(std::size(Controls)))])();
}

// Uses one of the object's widgets or figures.
void Mischief::Use(SceneObject& object) {
  if (const Ref dropdown = object.Get<engine::Dropdown>()) return Number(2) ? dropdown->Open() : dropdown->Close();
  if (const Ref animator = object.Get<Animator>())
    return Number(2) ? animator->SetTrigger("GO") : animator->Play(Number(2) ? "a" : "b");
  if (const Ref skeleton = object.Get<Skeleton>()) return skeleton->SetAnimation(Number(2) ? "a" : "b", Number(2));
  if (const Ref particles = object.Get<Particles>()) return Number(2) ? particles->Advance(0.1f) : particles->Emit(3);
  if (const Ref view = object.Get<ScrollView>()) return view->SetPosition({Fraction(), Fraction()});
  if (const Ref toggle = object.Get<Toggle>()) return toggle->Set(Number(2));
  if (const Ref slider = object.Get<engine::Slider>()) return slider->Set(Fraction());
  if (const Ref input = object.Get<TextInput>()) return input->Set("text");
  if (const Ref button = object.Get<Button>()) return button->Press();
  if (const Ref canvas = object.Get<Canvas>()) canvas->mode = static_cast<Canvas::Mode>(Number(3));
  Input::Select(&object);
}

void Mischief::Act() {
  if (acts_left_ <= 0 || depth_ > 6) return;
  --acts_left_;
  ++depth_;
  const engine::Finally done{{[] {
    if (current) --current->depth_;
  }}};
  SceneObject &object = AnyObject(), &other = AnyObject();
  switch (Number(21)) {
    case 0:
    case 1: return object.SetActive(true);
    case 2: return object.SetActive(false);
    case 3: return &object == &*top_ ? void() : object.Destroy();
    case 4:
    case 5:
    case 6: return Make(object);
    case 7:
      if (all_.size() < 60) Register(engine::Instantiate(object, other));
      return;
    case 8:
    case 9:
      for (const SceneObject* above = &other; above; above = above->parent())
        if (above == &object) return;
      return object.SetParent(other, Number(2));
    case 10: return object.SetSiblingIndex(Number(5));
    case 11:
    case 12:
      if (Component* component = AnyComponent(object)) component->SetEnabled(Number(3));
      return;
    case 13:
      if (Component* component = AnyComponent(object); component && component != object.rectangle().get())
        object.Remove(*component);
      return;
    case 14:
      if (const Ref imp = FindAny<Imp>()) (void)imp->StartRoutine(imp->Wait(Number(8)));
      return;
    case 15:
      if (Component* component = AnyComponent(object)) component->StopRoutines();
      return;
    case 16:
    case 17: return Move(object);
    case 18:
      std::erase(motions_, nullptr);
      if (!motions_.empty()) Control(*motions_[Number(static_cast<int>(motions_.size()))]);
      return;
    case 19: return Use(object);
    default: throw std::runtime_error("OnTrick fails");
  }
}

}  // namespace

TEST(Mischief, BreaksNothing) {
  const auto number = [](const char* name, unsigned fallback) {
    const char* given = std::getenv(name);
    return given ? static_cast<unsigned>(std::atoi(given)) : fallback;
  };
  // Ignores the faults that these acts are expected to cause.
  engine::reported.Clear();
  engine::reported.Add({[](std::string fault) {
    if (!fault.starts_with("layout does not settle") && fault.find("OnTrick") == fault.npos &&
        !fault.ends_with(" has lost its item"))
      tests::ReportFault(fault);
  }});
  engine::Window::OpenInMemory(200, 300);
  const unsigned first = number("SEED", 1);
  for (unsigned seed = first; seed < first + number("MISCHIEF", 20) && !HasFailure(); ++seed) {
    SCOPED_TRACE(fmt::format("SEED={}", seed));
    std::fprintf(stderr, "SEED=%u\n", seed);
    Mischief(seed).Play(200);
  }
  engine::Window::Close();
  engine::Device::SetScreen({1080, 1920});
}
