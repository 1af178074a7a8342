#include "core/tween.h"

#include "tests/support.h"

using tests::Frames, tests::Scene;

// Each tween lasts 0.4 seconds and goes from 0 to 8 with constant speed.
constexpr const char* Line = R"("duration": 0.4, "animationCurve": {"keys": [{}, {"time": 1, "value": 1}]})";

struct TweenTest : testing::Test {
  Scene scene;
  std::string reported;

  SceneObject& Make(const std::string& kind, const std::string& fields = "", const std::string& other_components = "",
      int end_z = 8) {
    const std::string ends =
        kind == "TweenImageColor"
            ? R"("colorTo": {"r": 0}, "colorFrom": {"r": 8})"
            : R"("To": {"x": 0, "y": 0, "z": 0}, "From": {"x": 8, "y": 8, "z": )" + std::to_string(end_z) + "}";
    return engine::Instantiate(R"({"name": "it", "components": {)" + other_components + "\"" + kind + "\": {" + Line +
                                   fields + ", " + ends + "}}}",
        *scene);
  }
  Action<> Reports(const std::string& word) {
    return {&*scene, [this, word] { reported += word + " "; }};
  }
};

TEST_F(TweenTest, PlaysAgainEachTimeTheObjectIsShown) {
  struct Kind {
    const char* name;
    float (*value)(const SceneObject&);
    bool is_widget;
    float end_z;
  };
  const auto x = [](const SceneObject& it) { return it.position->x; };
  const Kind kinds[] = {
      {"TweenPosition", x, true, 3},
      {"TweenPosition", x, false, 8},
      {"TweenScale", [](const SceneObject& it) { return it.scale->x; }, true, 3},
      {"TweenRotation", [](const SceneObject& it) { return it.rotation->x; }, true, 3},
      {"TweenImageColor", [](const SceneObject& it) { return it.Get<Picture>()->color->r; }, true, 3},
  };
  for (const Kind& kind : kinds) {
    SCOPED_TRACE(kind.name);
    SceneObject& it = Make(kind.name, "", kind.is_widget ? R"("Rectangle": {}, "Picture": {}, )" : "");
    it.position = {it.position->x, it.position->y, 3};
    it.SetActive(false);
    for (int showing = 0; showing < 2; ++showing) {
      it.SetActive(true);
      EXPECT_EQ(kind.value(it), 0);
      Frames(2);
      EXPECT_NEAR(kind.value(it), 4, 1e-4);
      Frames(1 + showing * 3);
      it.SetActive(false);  // in the middle, or when it has ended
      EXPECT_EQ(it.Get<Tween>()->GetTweener(), nullptr);
    }
    EXPECT_EQ(kind.value(it), 8);
    EXPECT_EQ(it.position->z, kind.end_z);
  }
}

TEST_F(TweenTest, OnlyMovingTweensLoopForAnyNonzeroValue) {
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
    SceneObject& it = Make(kind, R"(, "loop": )" + std::to_string(loop), R"("Rectangle": {}, )");
    Frames(5);
    EXPECT_EQ(it.Get<Tween>()->GetTweener() != nullptr, plays_on) << kind << " " << loop;
  }
}

TEST_F(TweenTest, PlaysBackwardsAndHidesTheObject) {
  struct Case {
    const char *kind, *fields;
    std::function<void(Tween&)> action;
    const char* reported;
    bool shown;
    float x;
  };
  const auto deactivate = [](Tween& it) { it.DeActive(); };
  const auto reverse = [this](Tween& it) { it.Reverse(Reports("back")); };
  const auto forward = [this](Tween& it) { it.Forward(Reports("there")); };
  const auto nothing = [](Tween& it) {
    it.Reverse(nullptr);
    it.Play();
    it.Active();
  };
  const char *plain = "", *kept = R"(, "AutoKill": false)", *both = R"(, "AutoKill": false, "isDisableReverse": true)",
             *ended = R"(, "isDisableReverse": true)";
  const Case cases[] = {
      {"TweenScale", plain, deactivate, "", false, 8},
      {"TweenScale", both, deactivate, "", false, 0},
      {"TweenScale", ended, deactivate, "", false, 8},
      {"TweenScale", kept, reverse, "back ", true, 0},
      {"TweenScale", plain, reverse, "", true, 8},
      {"TweenScale", kept, forward, "there ", true, 8},
      {"TweenScale", kept, nothing, "", true, 0},
      {"TweenPosition", kept, reverse, "", true, 8},
      {"TweenPosition", both, reverse, "back ", true, 0},
      {"TweenPosition", both, deactivate, "", true, 8},
      {"TweenPosition", both, forward, "", true, 8},
  };
  for (const Case& test_case : cases) {
    SCOPED_TRACE(std::string(test_case.kind) + test_case.fields + " " + test_case.reported);
    reported.clear();
    SceneObject& it = Make(test_case.kind, test_case.fields, R"("Rectangle": {}, )");
    Frames(5);
    test_case.action(*it.Get<Tween>());
    Frames(5);
    EXPECT_EQ(reported, test_case.reported);
    EXPECT_EQ(it.active(), test_case.shown);
    EXPECT_EQ(it.Get<TweenScale>() ? it.scale->x : it.position->x, test_case.x);
  }
}

TEST_F(TweenTest, ObjectsTurnTheShortestWayAndWidgetsDoNot) {
  for (const bool widget : {false, true}) {
    SceneObject& it = Make("TweenRotation", "", widget ? R"("Rectangle": {}, )" : "", 350);
    Frames(2);
    EXPECT_NEAR(it.rotation->z, widget ? 175 : -5, 1e-3);
  }
}

TEST_F(TweenTest, MovesBetweenThePositionsOfTwoObjects) {
  SceneObject& all = engine::Instantiate(std::string(R"({"name": "all", "components": {"Rectangle": {}}, "children": [
      {"name": "a", "position": {"x": 10}}, {"name": "b", "components": {"Rectangle": {"anchorMin": {"x": 1}, "anchorMax": {"x": 1}}}},
      {"name": "it", "components": {"Rectangle": {}, "TweenTargetMove": {"To": "../a", "From": "../b", )") +
                                             Line + "}}}]}",
      *scene);
  const SceneObject& it = *all.Find("it");
  EXPECT_EQ(it.position->x, 10);
  Frames(5);
  EXPECT_EQ(it.position->x, 50);
}

TEST_F(TweenTest, AGroupReplaysAndRewindsItsMembersTogether) {
  SceneObject& all = engine::Instantiate(std::string(R"({"name": "all", "components": {"TweenGroup": {}}, "children": [
      {"name": "a", "components": {"TweenScale": {"group": "..", "From": {"x": 8}, )") +
                                             Line + R"(}}},
      {"name": "b", "components": {"TweenScale": {"group": "..", "From": {"x": 8}, "delay": 0.2, )" +
                                             Line + "}}}]}",
      *scene);
  const auto both = [&] { return std::pair(*all.Find("a")->scale, *all.Find("b")->scale); };
  auto& group = *all.Get<TweenGroup>();
  for (int showing = 0; showing < 2; ++showing) {
    EXPECT_EQ(both(), std::pair(Vector3{}, Vector3{}));
    Frames(4);
    EXPECT_EQ(both().first.x, 8);
    EXPECT_NEAR(both().second.x, 4, 1e-4);
    Frames(showing * 4);
    all.SetActive(false);
    all.SetActive(true);
  }
  Frames(7);
  EXPECT_EQ(both().second.x, 8);
  all.Find("a")->SetActive(false);
  all.Find("a")->SetActive(true);  // a single member also plays again
  Frames(5);
  EXPECT_EQ(both().first.x, 8);
  group.Reverse(Reports("never"));
  Frames(4);
  EXPECT_TRUE(all.active());
  Frames(12);
  EXPECT_FALSE(all.active());
  EXPECT_EQ(reported, "");

  Motion::KillAll();  // as a scene change does
  all.SetActive(true);
  Frames(7);
  EXPECT_EQ(both().second.x, 8);
}
