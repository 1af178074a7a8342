#include "engine/control.h"
#include "tests/support.h"

using engine::Instantiate, engine::Template;
using tests::ExpectFault, tests::RunFrames, tests::Scene;

// Records each callback. The callback whose name is in `failing_call` also throws an exception.
struct Recorder : Component {
  static inline List<std::string> calls;
  static inline std::string failing_call;
  int number = 7;
  Ref<SceneObject> other_object;
  Ref<Recorder> other_component;

  void Record(const std::string& call) {
    calls.push_back(object().name + " " + call);
    if (call == failing_call) throw std::runtime_error("fails in " + call);
  }
  void OnCreated() override { Record("created"); }
  void OnShown() override { Record("shown"); }
  void OnStart() override { Record("start"); }
  void OnFixedStep() override { Record("fixed"); }
  void OnFrame() override { Record("frame"); }
  void OnLateFrame() override { Record("late"); }
  void OnHidden() override { Record("hidden"); }
  void OnDestroyed() override { Record("destroyed"); }
  void OnQuit() override { Record("quit"); }
  void OnClick() { Record("click"); }
  void OnClick(int value) { Record("click " + std::to_string(value)); }
  Routine Wait(float seconds, Action<> then) {
    co_await Seconds{seconds};
    then();
  }
  Routine RecordInNextFrame() {
    co_await NextFrame{};
    Record("routine");
  }
};
COMPONENT(Recorder, Component) {
  FIELDS(number)
  OPTIONAL(other_object, other_component)
  CALLS(OnClick)
}

struct SceneTest : testing::Test {
  // OnFixedStep is called at fixed intervals, not in each frame. The constructor waits for a call, so that the next
  // calls always come in the same frames of a test.
  SceneTest() {
    const int first_step = engine::Clock::step;
    while (engine::Clock::step == first_step) engine::RunFrame(0.001f);
  }
  void SetUp() override {
    Recorder::calls.clear();
    Recorder::failing_call.clear();
  }
  static std::string TakeCalls() {
    std::string all;
    for (const std::string& call : std::exchange(Recorder::calls, {})) all += call + "; ";
    return all;
  }
};

constexpr const char* ParentWithChild = R"({"name": "a", "components": {"Recorder": {"order": 2}},
                                            "children": [{"name": "b", "components": {"Recorder": {"order": 1}}}]})";

TEST_F(SceneTest, OnStartRunsByOrderAndOtherCallbacksFromParentToChild) {
  Scene scene(ParentWithChild);
  EXPECT_EQ(TakeCalls(), "a created; a shown; b created; b shown; ");
  RunFrames(1, 0.02f);
  EXPECT_EQ(TakeCalls(), "b start; a start; a fixed; b fixed; a frame; b frame; a late; b late; ");
  scene->SetActive(false);
  scene->SetActive(true);
  EXPECT_EQ(TakeCalls(), "a hidden; b hidden; a shown; b shown; ");
  scene.At("b").Get<Recorder>()->SetEnabled(false);
  RunFrames(1, 0.001f);
  EXPECT_EQ(TakeCalls(), "b hidden; a frame; a late; ");
  const Ref<Recorder> kept = scene.At("b").Get<Recorder>();
  scene->Destroy();
  EXPECT_EQ(TakeCalls(), "a hidden; a destroyed; b destroyed; ");
  EXPECT_EQ(kept, nullptr);
  EXPECT_EQ(SceneObject::Root().GetInChildren<Recorder>(), nullptr);
}

TEST_F(SceneTest, AnExceptionInACallbackDoesNotStopOtherCallbacks) {
  const auto run = [] {
    {
      Scene scene(ParentWithChild);
      for (const Ref recorder : {scene->Get<Recorder>(), scene.At("b").Get<Recorder>()})
        (void)recorder->StartRoutine(recorder->RecordInNextFrame());
      RunFrames(2, 0.02f);
    }
    return TakeCalls();
  };
  const std::string all = run();
  for (const char* callback :
      {"created", "shown", "start", "fixed", "frame", "late", "hidden", "destroyed", "routine"}) {
    ASSERT_NE(all.find(callback), all.npos);
    Recorder::failing_call = callback;
    ExpectFault(callback);
    EXPECT_EQ(run(), all) << callback;
  }
}

TEST_F(SceneTest, UsingAMissingObjectOrComponentThrows) {
  const Scene scene(R"({"name": "bare"})");
  EXPECT_THROW(scene->Get<Recorder>()->OnClick(), std::runtime_error);
  EXPECT_THROW(scene->GetInChildren<Recorder>()->OnClick(), std::runtime_error);
  EXPECT_THROW(scene->GetInParent<Recorder>()->OnClick(), std::runtime_error);
  EXPECT_THROW(scene->Find("Panel/Text")->Destroy(), std::runtime_error);
  EXPECT_THROW(scene->rectangle()->FillParent(), std::runtime_error);
}

TEST_F(SceneTest, RoutinesWaitAndEndWithTheirHost) {
  Scene scene(ParentWithChild);
  const Ref recorder = scene->Get<Recorder>();
  int done = 0;
  const auto start = [&](SceneObject& host) {
    return host.Get<Recorder>()->StartRoutine(recorder->Wait(0.3f, {recorder, [&] { ++done; }}));
  };
  const Ref<RunningRoutine> running = start(*scene);
  RunFrames(2, 0.1f);
  EXPECT_TRUE(running);
  RunFrames(1, 0.1f);
  EXPECT_FALSE(running);
  EXPECT_EQ(done, 1);

  // A routine ends when its host becomes inactive. It can only be started on an active host.
  const Ref<RunningRoutine> routine_of_b = start(scene.At("b"));
  recorder->SetEnabled(false);
  EXPECT_TRUE(routine_of_b);
  scene->SetActive(false);
  EXPECT_FALSE(routine_of_b);
  EXPECT_FALSE(start(*scene));
  scene->SetActive(true);

  const Ref<RunningRoutine> stopped = start(*scene);
  stopped->Stop();
  RunFrames(5);
  EXPECT_EQ(done, 1);
}

TEST_F(SceneTest, TheErrorForAFaultyTemplateNamesItsPathAndTheFault) {
  const std::pair<const char*, const char*> cases[] = {
      {R"({"name": "x", "components": {"Recorderr": {}}})", "Recorderr"},
      {R"({"name": "x", "components": {"Recorder": {"numberr": 1}}})", "numberr"},
      {R"({"name": "x", "components": {"Recorder": {"number": "one"}}})", "number"},
      {R"({"name": "x", "components": {"Recorder": {"other_object": "Panel/Text"}}})", "Panel/Text"},
      {R"({"name": "x", "childern": []})", "childern"},
      {R"({"name": )", "where/it/lies"},
  };
  for (const auto& [text, word] : cases) {
    try {
      Template::Parse(text, "where/it/lies")->Instantiate(SceneObject::Root());
      ADD_FAILURE() << text;
    } catch (const std::exception& fault) {
      EXPECT_NE(std::string(fault.what()).find("where/it/lies"), std::string::npos) << fault.what();
      EXPECT_NE(std::string(fault.what()).find(word), std::string::npos) << fault.what();
    }
  }
  EXPECT_EQ(TakeCalls(), "");
}

TEST_F(SceneTest, AnOperationIsCalledOnTheNearestObjectThatHasIt) {
  // The object `b` gets a Recorder automatically, since `other_component` refers to the Recorder of `b`.
  Scene scene(
      R"({"name": "a", "components": {"Recorder": {"other_object": "b", "other_component": "b"}}, "children": [{"name": "b"}]})");
  TakeCalls();
  EXPECT_TRUE(scene.At("b").Call("OnClick", {.number = 3}));
  EXPECT_EQ(scene->Get<Recorder>()->other_object, &scene.At("b"));
  engine::Operation("OnClick(4)").Call(scene.At("b"));
  engine::Operation("OnClick()").Call(scene.At("b"), {.number = 5});
  EXPECT_TRUE(scene->Call("OnClick"));
  EXPECT_EQ(TakeCalls(), "b click 3; b click 4; b click; a click; ");
  EXPECT_FALSE(scene.At("b").Call("OnPress"));
}

TEST_F(SceneTest, AComponentCanBeRemoved) {
  Scene scene(ParentWithChild);
  RunFrames(1, 0.001f);
  TakeCalls();
  const Ref<Recorder> removed = scene->Get<Recorder>();
  const Ref<RunningRoutine> waiting = removed->StartRoutine(removed->Wait(1, {}));
  scene->Remove(*removed);
  EXPECT_EQ(TakeCalls(), "a hidden; a destroyed; ");
  EXPECT_FALSE(removed);
  EXPECT_FALSE(waiting);
  EXPECT_FALSE(scene->Get<Recorder>());
  RunFrames(2, 0);
  engine::Steps::Run(engine::Steps::Quit, &Component::OnQuit);
  EXPECT_EQ(TakeCalls(), "b frame; b late; b frame; b late; b quit; ");
}

TEST_F(SceneTest, ACopyHasTheCurrentValuesOfTheOriginal) {
  Scene scene(R"({"name": "a", "components": {"Recorder": {"other_object": "b/c", "other_component": "b"}},
                  "children": [{"name": "b", "active": false, "position": {"x": 3}, "components": {"Recorder": {"order": 5}},
                                "children": [{"name": "c"}]}]})");
  auto& original = *scene->Get<Recorder>();
  original.number = 42;
  scene.At("b").Get<Recorder>()->other_object = &*scene;
  TakeCalls();
  SceneObject& copy = Instantiate(*scene, SceneObject::Root());
  EXPECT_EQ(TakeCalls(), "a created; a shown; ");
  EXPECT_EQ(copy.Get<Recorder>()->number, 42);
  EXPECT_EQ(copy.Get<Recorder>()->other_object, copy.Find("b/c"));
  EXPECT_EQ(copy.Get<Recorder>()->other_component, copy.Find("b")->Get<Recorder>());
  EXPECT_EQ(copy.Find("b")->position->x, 3);
  EXPECT_FALSE(copy.Find("b")->active());
  // `b` refers to `a`. A copy of `b` alone doesn't contain `a`, so this copy must refer to the original `a`.
  EXPECT_EQ(Instantiate(scene.At("b"), copy).Get<Recorder>()->other_object, &*scene);
  copy.Destroy();
}
