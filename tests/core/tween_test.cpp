#include "core/tween.h"

#include "tests/support.h"

using tests::RunFrames, tests::Scene;

// JSON fields for a tween that lasts 0.4 seconds and has a constant speed.
constexpr const char* Timing = R"("duration": 0.4, "animationCurve": {"keys": [{}, {"time": 1, "value": 1}]})";

struct TweenTest : testing::Test {
  Scene scene;
  std::string reported;

  // Creates an object with a tween component of the type `kind`. The tween changes x and y, or the red of a colour,
  // from 0 to 8, and z from 0 to `end_z`.
  SceneObject& Make(const std::string& kind, const std::string& fields = "", const std::string& other_components = "",
      int end_z = 8) {
    // Despite their names, `To` is the value at the start, and `From` the value at the end.
    const std::string ends =
        kind == "TweenImageColor"
            ? R"("colorTo": {"r": 0}, "colorFrom": {"r": 8})"
            : R"("To": {"x": 0, "y": 0, "z": 0}, "From": {"x": 8, "y": 8, "z": )" + std::to_string(end_z) + "}";
    return engine::Instantiate(R"({"name": "object", "components": {)" + other_components + "\"" + kind + "\": {" +
                                   Timing + fields + ", " + ends + "}}}",
        *scene);
  }
  // Returns a callback that adds the word to `reported`.
  Action<> Reports(const std::string& word) {
    return {&*scene, [this, word] { reported += word + " "; }};
  }
};

TEST_F(TweenTest, PlaysAgainEachTimeTheObjectIsShown) {
  struct Kind {
    const char* name;
    float (*value)(const SceneObject&);
    bool is_widget;
    float expected_z;  // position.z after the tween; 3 if the tween does not change it
  };
  const auto x = [](const SceneObject& object) { return object.position->x; };
  const Kind kinds[] = {
      {"TweenPosition", x, true, 3},
      {"TweenPosition", x, false, 8},
      {"TweenScale", [](const SceneObject& object) { return object.scale->x; }, true, 3},
      {"TweenRotation", [](const SceneObject& object) { return object.rotation->x; }, true, 3},
      {"TweenImageColor", [](const SceneObject& object) { return object.Get<Picture>()->color->r; }, true, 3},
  };
  for (const Kind& kind : kinds) {
    SCOPED_TRACE(kind.name);
    SceneObject& object = Make(kind.name, "", kind.is_widget ? R"("Rectangle": {}, "Picture": {}, )" : "");
    object.position = {object.position->x, object.position->y, 3};
    object.SetActive(false);
    for (int repetition = 0; repetition < 2; ++repetition) {
      object.SetActive(true);
      EXPECT_EQ(kind.value(object), 0);
      RunFrames(2);
      EXPECT_NEAR(kind.value(object), 4, 1e-4);
      RunFrames(1 + repetition * 3);
      object.SetActive(false);  // the tween is still playing in the first repetition, but not in the second
      EXPECT_EQ(object.Get<Tween>()->GetTweener(), nullptr);
    }
    EXPECT_EQ(kind.value(object), 8);
    EXPECT_EQ(object.position->z, kind.expected_z);
  }
}

// -1 means endless repetition. A TweenPosition treats other negative numbers in the same way, and a TweenScale ignores
// them.
TEST_F(TweenTest, TheLoopFieldDecidesWhetherATweenRepeats) {
  const std::tuple<const char*, int, bool> cases[] = {
      {"TweenScale", 0, false},
      {"TweenScale", 2, true},
      {"TweenScale", -1, true},
      {"TweenScale", -2, false},
      {"TweenPosition", 0, false},
      {"TweenPosition", 2, true},
      {"TweenPosition", -1, true},
      {"TweenPosition", -2, true},
  };
  for (const auto& [kind, loop, plays_on] : cases) {
    SceneObject& object = Make(kind, R"(, "loop": )" + std::to_string(loop), R"("Rectangle": {}, )");
    RunFrames(5);
    EXPECT_EQ(object.Get<Tween>()->GetTweener() != nullptr, plays_on) << kind << " " << loop;
  }
}

TEST_F(TweenTest, FieldsDecideWhetherATweenCanPlayBackwards) {
  struct Case {
    const char *kind, *fields;
    std::function<void(Tween&)> action;
    const char* reported;
    bool shown;
    float x;
  };
  const auto deactivate = [](Tween& tween) { tween.DeActive(); };
  const auto reverse = [this](Tween& tween) { tween.Reverse(Reports("backward")); };
  const auto forward = [this](Tween& tween) { tween.Forward(Reports("forward")); };
  const auto reverse_without_callback = [](Tween& tween) {
    tween.Reverse(nullptr);
    tween.Play();    // does nothing for a TweenScale
    tween.Active();  // does nothing for a TweenScale
  };
  // Only a tween with "AutoKill": false can be played again after its end. TweenScale::DeActive and
  // TweenPosition::Reverse only play a tween backwards if isDisableReverse is true, despite its name.
  const char *no_fields = "", *kept = R"(, "AutoKill": false)", *reversible = R"(, "isDisableReverse": true)",
             *kept_reversible = R"(, "AutoKill": false, "isDisableReverse": true)";
  const Case cases[] = {
      {"TweenScale", no_fields, deactivate, "", false, 8},
      {"TweenScale", kept_reversible, deactivate, "", false, 0},
      {"TweenScale", reversible, deactivate, "", false, 8},
      {"TweenScale", kept, reverse, "backward ", true, 0},
      {"TweenScale", no_fields, reverse, "", true, 8},
      {"TweenScale", kept, forward, "forward ", true, 8},
      {"TweenScale", kept, reverse_without_callback, "", true, 0},
      {"TweenPosition", kept, reverse, "", true, 8},
      {"TweenPosition", kept_reversible, reverse, "backward ", true, 0},
      {"TweenPosition", kept_reversible, deactivate, "", true, 8},
      {"TweenPosition", kept_reversible, forward, "", true, 8},
  };
  for (const Case& test_case : cases) {
    SCOPED_TRACE(std::string(test_case.kind) + test_case.fields + " " + test_case.reported);
    reported.clear();
    SceneObject& object = Make(test_case.kind, test_case.fields, R"("Rectangle": {}, )");
    RunFrames(5);
    test_case.action(*object.Get<Tween>());
    RunFrames(5);
    EXPECT_EQ(reported, test_case.reported);
    EXPECT_EQ(object.active(), test_case.shown);
    EXPECT_EQ(object.Get<TweenScale>() ? object.scale->x : object.position->x, test_case.x);
  }
}

TEST_F(TweenTest, ObjectsTurnTheShortestWayAndWidgetsDoNot) {
  for (const bool widget : {false, true}) {
    SceneObject& object = Make("TweenRotation", "", widget ? R"("Rectangle": {}, )" : "", 350);
    RunFrames(2);
    EXPECT_NEAR(object.rotation->z, widget ? 175 : -5, 1e-3);
  }
}

TEST_F(TweenTest, MovesBetweenThePositionsOfTwoObjects) {
  SceneObject& all = engine::Instantiate(std::string(R"({"name": "all", "components": {"Rectangle": {}}, "children": [
      {"name": "a", "position": {"x": 10}}, {"name": "b", "components": {"Rectangle": {"anchorMin": {"x": 1}, "anchorMax": {"x": 1}}}},
      {"name": "object", "components": {"Rectangle": {}, "TweenTargetMove": {"To": "../a", "From": "../b", )") +
                                             Timing + "}}}]}",
      *scene);
  const SceneObject& object = *all.Find("object");
  EXPECT_EQ(object.position->x, 10);
  RunFrames(5);
  EXPECT_EQ(object.position->x, 50);  // the right edge of `all`, which is 100 wide and has its centre at 0
}

TEST_F(TweenTest, AGroupReplaysAndRewindsItsMembersTogether) {
  SceneObject& all = engine::Instantiate(std::string(R"({"name": "all", "components": {"TweenGroup": {}}, "children": [
      {"name": "a", "components": {"TweenScale": {"group": "..", "From": {"x": 8}, )") +
                                             Timing + R"(}}},
      {"name": "b", "components": {"TweenScale": {"group": "..", "From": {"x": 8}, "delay": 0.2, )" +
                                             Timing + "}}}]}",
      *scene);
  const auto scales = [&] { return std::pair(*all.Find("a")->scale, *all.Find("b")->scale); };
  auto& group = *all.Get<TweenGroup>();
  for (int repetition = 0; repetition < 2; ++repetition) {
    EXPECT_EQ(scales(), std::pair(Vector3{}, Vector3{}));
    RunFrames(4);
    EXPECT_EQ(scales().first.x, 8);
    EXPECT_NEAR(scales().second.x, 4, 1e-4);
    RunFrames(repetition * 4);
    all.SetActive(false);
    all.SetActive(true);
  }
  RunFrames(7);
  EXPECT_EQ(scales().second.x, 8);
  all.Find("a")->SetActive(false);
  all.Find("a")->SetActive(true);  // the tween of `a` plays again, though the group has finished
  RunFrames(5);
  EXPECT_EQ(scales().first.x, 8);
  group.Reverse(Reports("never"));  // TweenGroup::Reverse ignores its callback
  RunFrames(4);
  EXPECT_TRUE(all.active());
  RunFrames(12);
  EXPECT_FALSE(all.active());
  EXPECT_EQ(reported, "");

  // The game calls KillAll when the scene changes. The group must be able to play again afterwards.
  Motion::KillAll();
  all.SetActive(true);
  RunFrames(7);
  EXPECT_EQ(scales().second.x, 8);
}
