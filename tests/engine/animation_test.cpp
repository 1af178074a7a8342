#include "engine/animator.h"
#include "engine/skeleton.h"
#include "tests/content.h"
#include "tests/support.h"

using engine::Animator, engine::Skeleton, engine::StateBehaviour;
using tests::ExpectFault, tests::RunFrames, tests::Scene;

static std::string events;

// Records calls of its functions in `events`. The scene below contains two Listeners:
// - The one beside the Animator receives the events of the animations, such as OnHit.
// - The one on the child object "listener" is notified when the state IDLE begins (recorded as "> IDLE") or ends
//   (recorded as "IDLE >").
struct Listener : Component, StateBehaviour {
  bool sets_skill = false;  // true: the next OnStateFrame sets the trigger SKILL

  void OnHit(const CallArgument& argument) {
    events += "hit " + argument.text + std::to_string(argument.number) + (argument.value > 0 ? "+ " : " ");
  }
  void OnStep() { events += "step "; }
  void OnDeath() {
    events += "death ";
    SetObjectActive(false);
  }

  void OnStateEntered(Animator& animator) override { events += "> " + animator.state() + " "; }
  void OnStateFrame(Animator& animator) override {
    if (std::exchange(sets_skill, false)) animator.SetTrigger("SKILL");
  }
  void OnStateLeft(Animator& animator) override { events += animator.state() + " > "; }
};
COMPONENT(Listener, Component) {
  FIELDS(sets_skill)
  CALLS(OnHit, OnStep, OnDeath)
}

// In these tests, RunFrames(n) runs n frames of 0.1 seconds.
struct AnimatorTest : testing::Test {
  Scene scene{R"({"name": "fighter", "components": {"Listener": {}, "Animator": {
      "triggers": ["SKILL", "DIE", "CHARGE"], "bools": ["OnSkill"], "floats": ["Speed"],
      "states": {
        "IDLE": {"behaviour": "listener", "next": [{"to": "ATTACK", "when": ["OnSkill"]}]},
        "ATTACK": {"speedFrom": "Speed", "next": [{"to": "IDLE", "when": ["!OnSkill"], "atEnd": true}]},
        "SKILL": {"animation": "ATTACK", "next": [{"to": "IDLE", "atEnd": true}]},
        "DEATH": {}},
      "fromAny": [{"to": "DEATH", "when": ["DIE"]}, {"to": "SKILL", "when": ["SKILL"]}],
      "animations": {
        "IDLE": {"loop": true, "length": 0.4, "parts": {"body": {"position": [[0, 0, 0], [0.2, 0, 8], [0.4, 0, 0]]}},
                 "events": [{"time": 0, "name": "OnStep"}]},
        "ATTACK": {"length": 1, "ease": 1,
                   "parts": {"body": {"rotation": [[0, 0], [1, 90]], "scale": [[0, 1], [1, 2]]},
                             "sword": {"active": [[0.3, 1]]}},
                   "events": [{"time": 1, "name": "OnHit", "text": "last", "number": 2},
                              {"time": 0.3, "name": "OnHit", "text": "first", "number": 1, "value": 1}]},
        "DEATH": {"events": [{"time": 0.1, "name": "OnDeath"}, {"time": 0.1, "name": "OnStep"}]}}}},
    "children": [{"name": "body", "position": {"x": 100}, "rotation": {"z": 5}, "scale": {"x": -1}},
                 {"name": "sword", "active": false}, {"name": "listener", "components": {"Listener": {}}}]})"};
  Animator& animator = *scene->Get<Animator>();

  void SetUp() override { events.clear(); }
  static std::string TakeEvents() { return std::exchange(events, ""); }
};

TEST_F(AnimatorTest, ConditionsChangeTheStateAndEventsCallFunctions) {
  RunFrames(5);
  EXPECT_EQ(TakeEvents(), "> IDLE step step ");  // OnStep is called twice, since the animation of IDLE is repeated
  EXPECT_EQ(scene.At("body").position, (Vector3{100, 4, 0}));

  animator.SetBool("OnSkill", true);
  RunFrames(1);
  EXPECT_EQ(animator.state(), "ATTACK");
  EXPECT_EQ(TakeEvents(), "IDLE > ");
  RunFrames(5);
  EXPECT_EQ(TakeEvents(), "hit first1+ ");
  EXPECT_EQ(scene.At("body").position, (Vector3{100, 0, 0}));
  EXPECT_NEAR(scene.At("body").rotation->z, 50, 0.01);
  EXPECT_NEAR(scene.At("body").scale->x, -1.5, 0.01);
  EXPECT_TRUE(scene.At("sword").active());

  animator.SetFloat("Speed", 5);
  RunFrames(1);
  EXPECT_EQ(TakeEvents(), "hit last2 ");
  RunFrames(3);
  EXPECT_EQ(animator.state(), "ATTACK");  // the animation has ended, but OnSkill is still set
  animator.SetBool("OnSkill", false);
  RunFrames(1);
  EXPECT_EQ(TakeEvents(), "> IDLE ");
  EXPECT_FALSE(scene.At("sword").active());
  EXPECT_EQ(scene.At("body").rotation, (Vector3{0, 0, 5}));
}

TEST_F(AnimatorTest, ATriggerStaysSetUntilItIsUsedOrReset) {
  RunFrames(1);
  animator.SetTrigger("CHARGE");
  animator.SetTrigger("SKILL");
  animator.SetTrigger("unknown");
  animator.ResetTrigger("SKILL");
  RunFrames(1);
  EXPECT_EQ(animator.state(), "IDLE");
  animator.SetTrigger("SKILL");
  RunFrames(1);
  EXPECT_EQ(animator.state(), "SKILL");
  RunFrames(5);
  TakeEvents();
  animator.SetTrigger("SKILL");  // restarts the current state
  RunFrames(4);
  EXPECT_EQ(TakeEvents(), "hit first1+ ");

  std::string parameters;  // the name of each parameter, with a ! if its value isn't 0
  for (const auto& parameter : animator.parameters())
    parameters += parameter.name + (parameter.value != 0 ? "! " : " ");
  EXPECT_EQ(parameters, "SKILL DIE CHARGE! OnSkill Speed! ");
}

TEST_F(AnimatorTest, TheBehaviourOfAStateCanSetATrigger) {
  RunFrames(1);
  scene.At("listener").Get<Listener>()->sets_skill = true;
  RunFrames(1);
  EXPECT_EQ(animator.state(), "SKILL");
}

TEST_F(AnimatorTest, PlayCanStartInTheMiddleAndEventsCanBeAddedOrRemoved) {
  RunFrames(1);
  animator.animations.Find("ATTACK")->events.push_back({.time = 0.6f, .name = "OnStep"});
  animator.Play("ATTACK", 0.5f);
  TakeEvents();
  RunFrames(1, 5);  // a single frame of 5 seconds, longer than the animation
  EXPECT_EQ(TakeEvents(), "step hit last2 > IDLE ");
  for (auto& [_, animation] : animator.animations) animation.events.clear();
  animator.Play("ATTACK");
  RunFrames(1, 5);
  EXPECT_EQ(TakeEvents(), "IDLE > > IDLE ");
}

TEST_F(AnimatorTest, AnimationsChangeOnlyValuesWithKeyframesAndRestoreThem) {
  SceneObject& body = scene.At("body");
  RunFrames(1);
  animator.Play("ATTACK");  // rotates and scales the body
  body.position = Vector3{7, 0, 0};
  RunFrames(2);
  EXPECT_EQ(body.position, (Vector3{7, 0, 0}));
  EXPECT_NE(body.rotation, (Vector3{0, 0, 5}));
  animator.Play("IDLE");
  RunFrames(2);
  EXPECT_EQ(body.position, (Vector3{7, 8, 0})) << "the keyframes are added to the position that the body had before";
  EXPECT_EQ(body.rotation, (Vector3{0, 0, 5}));
}

TEST_F(AnimatorTest, ACopyPlaysTheSameAnimations) {
  SceneObject& copy = engine::Instantiate(*scene, SceneObject::Root());
  copy.Get<Animator>()->Play("ATTACK");
  RunFrames(5);
  EXPECT_NEAR(copy.Find("body")->rotation->z, 50, 0.01);
  EXPECT_NEAR(copy.Find("body")->scale->x, -1.5, 0.01);
  EXPECT_TRUE(copy.Find("sword")->active());
  copy.Destroy();
}

TEST_F(AnimatorTest, HidingTheObjectResetsTheState) {
  animator.SetBool("OnSkill", true);
  RunFrames(3);
  animator.SetTrigger("DIE");
  TakeEvents();
  RunFrames(3);
  // "hit first1+": the attack reaches this event in the next frame, before the trigger DIE changes the state.
  // "death": OnDeath hides the object, so the event OnStep at the same time is not called.
  EXPECT_EQ(TakeEvents(), "hit first1+ death ");
  EXPECT_EQ(scene.At("body").rotation, (Vector3{0, 0, 5}));
  scene->SetActive(true);
  RunFrames(2);
  EXPECT_EQ(animator.state(), "IDLE");
}

TEST_F(AnimatorTest, FaultyAnimationsAreReported) {
  animator.animations.Find("ATTACK")->events = {{.time = 0, .name = "OnMisspelt"}};
  ExpectFault("OnMisspelt");
  animator.Play("ATTACK");
  RunFrames(1);
  EXPECT_THROW(animator.Play("FLY"), std::runtime_error);
  const std::pair<const char*, const char*> cases[] = {
      {R"("states": {"a": {"next": [{"to": "b"}]}})", "no state b"},
      {R"("states": {"a": {"animation": "b"}})", "no animation b"},
      {R"("states": {"a": {"next": [{"to": "a", "when": ["!b"]}]}})", "no trigger or bool !b"},
      {R"("asset": "not/there")", "not/there"},
      {R"("states": {"a": {}}, "animations": {"a": {"parts": {"b": {}}}})", "moves b"},
  };
  for (const auto& [text, fault] : cases) {
    ExpectFault(fault);
    Scene faulty(R"({"name": "x", "components": {"Animator": {)" + std::string(text) + "}}}");
    RunFrames(1);
  }
  // Keyframes must be sorted by time.
  EXPECT_THROW(Scene(R"({"name": "x", "components": {"Animator": {"animations": {"a": {"parts": {"b":
                      {"position": [[1, 0], [0.5, 0]]}}}}}}})"),
      std::runtime_error);
}

TEST(SkeletonTest, PlaysAnimationsAndChangesSkins) {
  Scene scene(R"({"name": "bag", "components": {"Skeleton": {"animation": "wait", "skin": "Bag_00",
      "animations": {"wait": {"loop": true, "parts": {"body": {"position": [[0, 0], [0.2, 6], [0.4, 0]]}}},
                     "play": {"blend": 0.2, "ease": 1, "parts": {"body": {"position": [[0, 10], [1, 10]], "color": [[0, 0.5]]}},
                              "events": [{"time": 0.3, "name": "open"}, {"time": 0.4, "name": "end"}]}},
      "skins": {"Bag_00": {"body": "wooden"}, "Bag_01": {"body": "golden", "body/lock": "silver"}}}},
    "children": [{"name": "body", "components": {"Picture": {}},
                  "children": [{"name": "lock", "components": {"Picture": {"sprite": "iron"}}}]}]})");
  auto& skeleton = *scene->Get<Skeleton>();
  auto& body = *scene.At("body").Get<Picture>();
  auto& lock = *scene.At("body/lock").Get<Picture>();
  std::string skeleton_events;
  skeleton.EventFired.Add({&skeleton, [&](std::string event, std::string animation) {
    skeleton_events += animation + " " + event + " ";
    if (event == "end") skeleton.SetAnimation("wait", true);
  }});
  skeleton.Completed.Add({&skeleton, [&](std::string animation) { skeleton_events += animation + " is complete "; }});

  RunFrames(6);
  EXPECT_FLOAT_EQ(body.object().position->x, 6);
  skeleton.SetAnimation("play", false);
  RunFrames(1);
  EXPECT_FLOAT_EQ(body.object().position->x, 8);  // half way from 6 to 10, since "blend" lasts two frames
  RunFrames(1);
  EXPECT_FLOAT_EQ(body.object().position->x, 10);
  EXPECT_FLOAT_EQ(body.color->a, 0.5f);
  skeleton.SetToSetupPose();
  EXPECT_FLOAT_EQ(body.object().position->x, 0);
  RunFrames(4);
  EXPECT_EQ(skeleton_events, "play open play end ");
  EXPECT_EQ(skeleton.animation, "wait");
  EXPECT_FLOAT_EQ(body.color->a, 1);
  skeleton.SetAnimation("wait", false);
  RunFrames(9);
  EXPECT_EQ(skeleton_events, "play open play end wait is complete ");

  const std::tuple<const char*, const char*, const char*> skins[] = {
      {"Bag_01", "golden", "silver"}, {"Bag_00", "wooden", "iron"}};
  for (const auto& [skin, body_sprite, lock_sprite] : skins) {
    skeleton.SetSkin(skin);
    EXPECT_EQ(*body.sprite, body_sprite);
    EXPECT_EQ(*lock.sprite, lock_sprite);
  }
  EXPECT_THROW(skeleton.SetSkin("Bag_02"), std::runtime_error);
}

TEST(SkeletonTest, AnimationsCanComeFromAnAsset) {
  const tests::BuiltInAssets content(
      {{"Wave.asset", R"({"animations": {"wave": {"parts": {"arm": {"rotation": [[0, 30]]}}}}})"},
          {"Broken.asset", R"({"animations": {"wave": {"parts": {"arm": {"scale": [[0]]}}}}})"}});
  const auto skeleton_template = [](const std::string& asset) {
    return R"({"name": "x", "components": {"Skeleton": {"animation": "wave", "asset": ")" + asset +
           R"("}}, "children": [{"name": "arm"}]})";
  };
  Scene scene(skeleton_template("Wave"));
  EXPECT_EQ(scene.At("arm").rotation->z, 30);
  ExpectFault("Broken");
  Scene broken(skeleton_template("Broken"));
}
