#include "battle_view/particle_movement.h"

#include "tests/support.h"

using Effects::ParticleMovement, tests::RunFrames;

struct ParticleMovementTest : testing::Test {
  tests::Scene scene{R"({"name": "top", "children": [
    {"name": "Target", "position": {"x": 10}},
    {"name": "Effect", "children": [{"name": "Burst", "components": {
      "Particles": {"bursts": [{"count": 3}], "speed": [0], "lifetime": [9]},
      "Effects::ParticleMovement": {"_Speed": 10}}}]}]})"};
  ParticleMovement& movement = *scene->GetInChildren<ParticleMovement>();
  int arrivals = 0, finishes = 0;

  void Begin(bool destroys_effect, bool particles_disappear) {
    movement.InitAttractorMove(&scene.At("Target"), destroys_effect, particles_disappear,
        {&*scene, [this] { ++arrivals; }}, {&*scene, [this] { ++finishes; }});
  }
};

TEST_F(ParticleMovementTest, ReportsEachArrivalAndThenTheEnd) {
  for (const bool particles_disappear : {false, true}) {
    SCOPED_TRACE(particles_disappear);
    Begin(false, particles_disappear);
    RunFrames(9);
    EXPECT_EQ(arrivals, 0);
    RunFrames(2);
    EXPECT_EQ(arrivals, 3);
    EXPECT_EQ(finishes, 1);
    RunFrames(2);
    EXPECT_EQ(arrivals, particles_disappear ? 3 : 9)
        << "an arrived particle that does not disappear is reported again in each frame";
    EXPECT_EQ(finishes, 1);
    arrivals = finishes = 0;
    scene.At("Effect").SetActive(false);
    scene.At("Effect").SetActive(true);
  }
}

TEST_F(ParticleMovementTest, DestroysTheEffectAfterTheLastArrival) {
  Begin(true, false);
  RunFrames(8);
  EXPECT_TRUE(scene->Find("Effect"));
  RunFrames(4);
  EXPECT_FALSE(scene->Find("Effect"));
  EXPECT_EQ(arrivals, 3);
}
