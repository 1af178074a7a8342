#include "engine/motion.h"

#include "engine/graphics.h"
#include "tests/support.h"

using tests::RunFrames, tests::Scene;

struct MotionTest : testing::Test {
  Scene scene;
  std::string callbacks;

  Action<> RecordCallback(const std::string& word) {
    return {&*scene, [this, word] { callbacks += word + " "; }};
  }
  Motion& RecordCallbacks(Motion& motion, const std::string& name = "") {
    motion.OnStarted = RecordCallback(name + "starts");
    motion.OnLoopComplete = RecordCallback(name + "loops");
    motion.OnComplete = RecordCallback(name + "completes");
    motion.OnRewound = RecordCallback(name + "rewinds");
    return motion;
  }
  // Moves `scene` from its current x coordinate to 8.
  Motion& Move(float duration = 0.4f) { return Motion::X(*scene, 8, duration).Eased(Ease::Linear); }
  float x() const { return scene->position->x; }
};

TEST_F(MotionTest, EachWayOfPlayingRunsTheRightCallbacks) {
  struct Case {
    const char* name;
    std::function<void(Motion&)> set_up;   // called before the motion starts
    std::function<void(Motion&)> control;  // called after two frames of 0.1 seconds
    const char* callbacks;
    float x;
    bool is_freed = true;  // whether the engine has freed the motion after eight frames
  };
  const auto nothing = [](Motion&) {};
  const Case cases[] = {
      {"plays", nothing, nothing, "starts loops completes ", 8},
      {"delayed", [](Motion& m) { m.Delay(0.1f); }, nothing, "starts loops completes ", 8},
      {"completed", nothing, [](Motion& m) { m.Complete(); }, "starts loops completes ", 8},
      {"completed in its delay", [](Motion& m) { m.Delay(1); }, [](Motion& m) { m.Complete(); },
          "starts loops completes ", 8},
      {"killed", nothing, [](Motion& m) { m.Kill(); }, "starts ", 4},
      {"all killed", nothing, [](Motion&) { Motion::KillAll(); }, "starts ", 4},
      {"paused", nothing, [](Motion& m) { m.Pause(); }, "starts ", 4, false},
      {"played backwards", nothing, [](Motion& m) { m.PlayBackwards(); }, "starts loops rewinds ", 0, false},
      {"backwards before it began", [](Motion& m) { m.PlayBackwards(); }, nothing, "loops rewinds ", 0, false},
      {"rewound", nothing, [](Motion& m) { m.Rewind(); }, "starts loops rewinds ", 0, false},
      {"restarted", nothing, [](Motion& m) { m.Restart(); }, "starts starts loops completes ", 8},
      {"restarted with its delay", [](Motion& m) { m.Delay(0.1f); }, [](Motion& m) { m.Delay(5).Restart(); }, "starts ",
          0, false},
      {"twice", [](Motion& m) { m.Loops(2); }, nothing, "starts loops loops completes ", 8},
      {"there and back", [](Motion& m) { m.Loops(2, LoopType::Yoyo); }, nothing, "starts loops loops completes ", 0},
      {"twice, continuing from the end", [](Motion& m) { m.Loops(2, LoopType::Incremental); }, nothing,
          "starts loops loops completes ", 16},
      {"endless, so Complete does nothing", [](Motion& m) { m.Loops(-1); }, [](Motion& m) { m.Complete(); },
          "starts loops loops ", 0, false},
      {"kept", [](Motion& m) { m.AutoKill(false); }, nothing, "starts loops completes ", 8, false},
  };
  for (const Case& test_case : cases) {
    SCOPED_TRACE(test_case.name);
    scene->position = Vector3{};
    callbacks.clear();
    const Ref<Motion> motion = &RecordCallbacks(Move());
    test_case.set_up(*motion);
    RunFrames(2);
    test_case.control(*motion);
    RunFrames(6);
    EXPECT_EQ(callbacks, test_case.callbacks);
    EXPECT_FLOAT_EQ(x(), test_case.x);
    EXPECT_EQ(!motion, test_case.is_freed);
    if (motion && x() == 8) {  // Play does nothing, since the motion is at its end
      motion->Play();
      RunFrames(1);
      EXPECT_FALSE(motion->IsPlaying());
      EXPECT_EQ(callbacks, test_case.callbacks);
    }
    if (motion) motion->Kill();
  }
}

// In its first frame, starts a motion and shows an animated figure.
struct MotionStarter : Component {
  void OnStart() override {
    Motion::X(object(), 8, 0.4f).Eased(Ease::Linear);
    object().Find("figure")->SetActive(true);
  }
};
COMPONENT(MotionStarter, Component) {}

TEST(Motions, BeginInTheFrameAfterTheyWereMade) {
  Scene scene(R"({"name": "page", "components": {"MotionStarter": {}}, "children": [{"name": "figure", "active": false,
      "components": {"Skeleton": {"animation": "rise", "animations": {"rise": {"ease": 1, "parts": {".": {"position":
          [[0, 0], [1, 10]]}}}}}}}]})");
  // The first frame of a page can take seconds, since it includes loading. If motions began in it, the player would
  // miss their start.
  RunFrames(1, 5);
  EXPECT_EQ(scene->position->x, 0);
  EXPECT_EQ(scene.At("figure").position->x, 0);
  RunFrames(1);
  EXPECT_FLOAT_EQ(scene->position->x, 2);
  EXPECT_FLOAT_EQ(scene.At("figure").position->x, 1);
}

TEST_F(MotionTest, ASequenceKeepsItsOrderHoweverLongAFrameIs) {
  const auto build = [&]() -> Motion& {
    callbacks.clear();
    scene->position = Vector3{};
    Motion& all = RecordCallbacks(Motion::Sequence(&*scene), "all ");
    all.Append(RecordCallbacks(Motion::X(*scene, 2, 0.2f), "a ")).Append(RecordCallback("between")).Append(0.1f);
    all.Append(RecordCallbacks(Motion::X(*scene, 5, 0.2f), "b "));
    all.Join(RecordCallbacks(Motion::Y(*scene, 3, 0.1f), "c ")).Prepend(0.3f);
    // Join starts a part together with the part that was added last. Here, this is the pause that Prepend has put at
    // the beginning of the sequence.
    all.Join(RecordCallbacks(Motion::To(*scene, &SceneObject::scale, {2, 2, 2}, 0.1f), "first "));
    return all;
  };
  const std::string order =
      "all starts first starts first loops first completes a starts a loops a completes between "
      "b starts c starts c loops c completes b loops b completes all loops all completes ";
  for (const float frame : {0.01f, 0.1f, 0.25f, 5.f}) {
    build();
    RunFrames(static_cast<int>(0.8f / frame) + 1, frame);
    EXPECT_EQ(callbacks, order) << "with frames of " << frame;
    EXPECT_EQ(scene->position, (Vector3{5, 3, 0}));
  }
  build().Complete();
  EXPECT_EQ(callbacks, order);

  Motion& kept = build().AutoKill(false);
  RunFrames(10);
  for (const auto play_again : {&Motion::Play, &Motion::Restart}) {
    callbacks.clear();
    kept.PlayBackwards();
    RunFrames(9);
    EXPECT_EQ(scene->position, Vector3{});
    EXPECT_EQ(callbacks,
        "c loops c rewinds b loops b rewinds a loops a rewinds first loops first rewinds all loops all rewinds ");
    callbacks.clear();
    (kept.*play_again)();
    RunFrames(9);
    EXPECT_EQ(callbacks, order);
  }
}

TEST_F(MotionTest, KilledPausedAndReversedPartsLeaveTheirSequence) {
  SceneObject& other = scene->AddChild("other");
  Motion& all = RecordCallbacks(Motion::Sequence(&*scene)).AutoKill(false);
  const Ref<Motion> killed = &Move(), reversed = &Motion::Y(*scene, 8, 0.4f), orphaned = &Motion::X(other, 8, 5);
  all.Join(*killed).Join(*reversed).Join(*orphaned);
  RunFrames(2);
  killed->Kill();
  reversed->PlayBackwards();
  other.Destroy();
  RunFrames(2);
  EXPECT_FLOAT_EQ(x(), 4);
  EXPECT_FLOAT_EQ(scene->position->y, 0);
  // The sequence has completed, since it has lost all its parts: one was killed, one was played backwards separately,
  // and one moved an object that was destroyed.
  EXPECT_EQ(callbacks, "starts loops completes ");

  all.Join(Move());  // a part that is added to a completed sequence is played in full
  all.Play();
  RunFrames(2);
  EXPECT_TRUE(all.IsPlaying());
  RunFrames(2);
  EXPECT_FLOAT_EQ(x(), 8);

  Motion& paused = Motion::Y(*scene, 8, 0.4f).Eased(Ease::Linear);
  all.Join(paused);
  all.Play();
  RunFrames(2);
  paused.Pause();  // also removes the paused part from the sequence
  all.Restart();
  EXPECT_FLOAT_EQ(scene->position->y, 4)
      << "the paused motion is no longer a part of the sequence, so Restart must not move it";
  const size_t alive = Motion::Count();
  all.Kill();
  EXPECT_EQ(Motion::Count(), alive - 2);  // the sequence and its only remaining part are gone
}

TEST_F(MotionTest, MotionByFixesItsEndValueWhenItIsCreated) {
  Motion& move = Motion::By(*scene, &SceneObject::position, {3, 0, 0}, 0.2f).Delay(0.1f).Eased(Ease::Linear);
  move.OnStarted = {&*scene, [&] { scene->position = {-5, 0, 0}; }};
  RunFrames(2);
  EXPECT_FLOAT_EQ(x(), -1);  // half way from -5 to 3
  RunFrames(1);
  EXPECT_FLOAT_EQ(x(), 3);
}

TEST_F(MotionTest, CallbacksMayThrowAndMayControlTheMotion) {
  tests::ExpectFault("no such card");
  Motion& move = RecordCallbacks(Move());
  move.OnStarted = {&*scene, [] { throw std::runtime_error("no such card"); }};
  move.OnComplete = {&*scene, [&, remaining_plays = 2]() mutable {
    if (--remaining_plays) move.Restart();
  }};
  move.AlsoOnComplete(RecordCallback("and more"));
  RunFrames(12);
  EXPECT_EQ(callbacks, "loops and more loops and more ");
}

TEST_F(MotionTest, CallbacksMayStartAMotionAndDestroyTheObject) {
  const Action<> destroy_object{&*scene, [&] { scene->Destroy(); }};
  Move().OnComplete = {&*scene, [&] { Move().OnComplete = destroy_object; }};
  RunFrames(12);
  EXPECT_EQ(Motion::Count(), 0);
}

TEST_F(MotionTest, CurvesRunThroughTheirKeys) {
  // Each key has a time and a value and, in a smooth curve, the slopes before and after it.
  const Curve straight{{{0, 1}, {1, 3}, {2, 0}}}, smooth{{{0, 0, 0, 0}, {1, 1, 0, 0}}, /*smooth=*/true},
      steep{{{0, 0, 0, 3}, {1, 1}}, /*smooth=*/true}, none;
  const std::tuple<const Curve&, float, float> cases[] = {
      {straight, -1, 1},
      {straight, 0.5f, 2},
      {straight, 1, 3},
      {straight, 1.5f, 1.5f},
      {straight, 9, 0},
      {smooth, 0.5f, 0.5f},
      {smooth, 0.25f, 0.15625f},
      {steep, 0.5f, 0.875f},
      {none, 0.5f, 0.5f},
  };
  for (const auto& [curve, time, value] : cases) EXPECT_FLOAT_EQ(curve.At(time), value) << time;

  // The motion to x = 8 takes 4 frames, in which the curve runs from time 0 to 2. So after one frame, the curve is at
  // time 0.5, where its value is 2, and x is 8 * 2.
  Move().Eased(straight);
  RunFrames(1);
  EXPECT_FLOAT_EQ(x(), 16);
  RunFrames(3);
  EXPECT_FLOAT_EQ(x(), 0);
}

TEST(Motions, MixingTheLeastAndTheGreatestIntDoesNotOverflow) {
  constexpr int Most = std::numeric_limits<int>::max(), Least = std::numeric_limits<int>::min();
  for (const auto& [from, to] : {std::pair(Least, Most), {Most, Least}, {3, -4}}) {
    EXPECT_EQ(engine::Mix(from, to, 0), from);
    EXPECT_EQ(engine::Mix(from, to, 1.1f), to);
  }
  EXPECT_EQ(engine::Mix(3, -4, 0.5f), 0);
}

TEST_F(MotionTest, AShakeEndsWhereItBegan) {
  scene->position = {3, 4, 5};
  Motion::Shake(*scene, 0.5f, 2);
  float reach = 0;
  for (int i = 0; i < 9; ++i) {
    RunFrames(1, 0.05f);
    reach = std::max(reach, engine::Distance(scene->position, {3, 4, 5}));
  }
  EXPECT_GT(reach, 0.5f);
  EXPECT_LE(reach, 2);
  RunFrames(1, 0.05f);
  EXPECT_EQ(scene->position, (Vector3{3, 4, 5}));
}

TEST_F(MotionTest, AHalfTypedTextContainsOnlyWholeTags) {
  auto& label = scene->Add<engine::Label>();
  struct Case {
    std::string text;
    float seconds;  // duration at 10 UTF-16 units per second
    const char* text_at_half_time;
  };
  const Case cases[] = {
      {"abcd", 0.4f, "ab"},
      {"가나다라", 0.4f, "가나"},
      {"<b>ab</b><size=9>cd</size>", 2.6f, "<b>ab</b><size=9></size>"},
      {"😀😀", 0.4f, "😀"},
      {"1 < 2 > 0", 0.9f, "1 < 2"},
      {"", 0, ""},
  };
  for (const Case& test_case : cases) {
    const Ref<Motion> typing = &Motion::TypeText(label, test_case.text, 10);
    EXPECT_FLOAT_EQ(typing->duration(), test_case.seconds);
    RunFrames(1, test_case.seconds / 2);
    EXPECT_EQ(*label.text, test_case.text_at_half_time);
    if (typing) typing->Complete();
    EXPECT_EQ(*label.text, test_case.text);
  }
}
