#include "engine/particles.h"

#include "tests/support.h"

using tests::RunFrames, tests::Scene;

struct ParticlesTest : testing::Test {
  Scene scene;
  Particles& AddParticles(const std::string& fields) {
    SceneObject& made =
        engine::Instantiate(R"({"name": "burst", "components": {"Particles": {)" + fields + "}}}", *scene);
    return *made.Get<Particles>();
  }
};

TEST_F(ParticlesTest, EmitsTheGivenNumberOfParticles) {
  struct Case {
    const char* fields;
    int count_after_half;  // number of particles after 0.5 seconds
    int count_at_end;      // number of particles after 0.95 seconds
  };
  const Case cases[] = {
      {R"("rate": 20, "lifetime": [9])", 10, 19},
      {R"("rate": 20, "lifetime": [9], "duration": 0.5)", 10, 10},
      {R"("rate": 20, "lifetime": [0.2])", 4, 4},
      {R"("bursts": [{"count": 7}, {"time": 0.6, "count": 5}], "lifetime": [9])", 7, 12},
      {R"("bursts": [{"count": 7}], "lifetime": [9], "duration": 0.3, "loop": true)", 14, 28},
      {R"("bursts": [{"count": 7}], "lifetime": [9], "max": 3)", 3, 3},
  };
  for (const bool in_one_step : {false, true})  // a single long step gives the same result
    for (const Case& test_case : cases) {
      SCOPED_TRACE(test_case.fields);
      Particles& particles = AddParticles(test_case.fields);
      if (in_one_step) {
        particles.Advance(0.95f);
      } else {
        RunFrames(10, 0.05f);
        EXPECT_EQ(particles.particles().size(), test_case.count_after_half);
        RunFrames(9, 0.05f);
      }
      EXPECT_EQ(particles.particles().size(), test_case.count_at_end);
    }
}

TEST_F(ParticlesTest, PlayStopShowAndHideControlTheEmission) {
  Particles& parent = AddParticles(R"("rate": 100, "lifetime": [0.3], "duration": 0.5)");
  SceneObject& child = engine::Instantiate(
      R"({"name": "child", "components": {"Particles": {"rate": 100, "lifetime": [0.5], "loop": true}}})",
      parent.object());
  Particles& child_particles = *child.Get<Particles>();
  RunFrames(2);
  parent.Stop();                  // also stops the child's particles
  EXPECT_TRUE(parent.playing());  // it plays until its last particle has disappeared
  RunFrames(4);
  EXPECT_FALSE(parent.playing());
  EXPECT_TRUE(child_particles.playing());
  RunFrames(2);
  EXPECT_FALSE(child_particles.playing());

  parent.Play();
  parent.Advance(0.4f);
  EXPECT_FLOAT_EQ(parent.time(), 0.4f);
  EXPECT_FLOAT_EQ(child_particles.time(), 0.4f);
  parent.Play();  // doesn't begin again, since the emission is still running
  EXPECT_FLOAT_EQ(parent.time(), 0.4f);
  RunFrames(5);
  EXPECT_FALSE(parent.playing());
  parent.Emit(2);
  EXPECT_EQ(parent.particles().size(), 2);
  parent.SetObjectActive(false);
  EXPECT_FALSE(parent.playing());
  parent.SetObjectActive(true);
  RunFrames(1);
  EXPECT_TRUE(parent.playing());
}

TEST_F(ParticlesTest, ParticlesThatDoNotPlayWhenShownWaitUntilTheyAreAdvanced) {
  Particles& waiting = AddParticles(R"("rate": 20, "lifetime": [9], "playWhenShown": false)");
  RunFrames(5);
  EXPECT_FALSE(waiting.playing());
  waiting.Advance(0.5f);  // also starts the emission
  EXPECT_EQ(waiting.particles().size(), 10);
}

TEST_F(ParticlesTest, FliesToItsTargetAndReportsArrivals) {
  Particles& coins = AddParticles(R"("bursts": [{"count": 3}], "speed": [0], "lifetime": [9], "pull": 100)");
  SceneObject& target = scene->AddChild("end");
  target.position = {30, 0, 0};
  coins.target = &target;
  int arrivals = 0;
  // In each frame, Arrived is called for each coin that is at the target. The callback leaves the three coins there for
  // one frame, and removes them in the next frame.
  coins.Arrived.Add({&coins, [&](Particle& coin) {
    if (++arrivals > 3) coin.seconds_left = 0;
  }});
  RunFrames(3);
  EXPECT_EQ(arrivals, 0);
  for (const Particle& coin : coins.particles()) EXPECT_NEAR(coin.position.x, 30, 1e-3);
  RunFrames(1);
  EXPECT_EQ(arrivals, 3);
  RunFrames(1);
  EXPECT_EQ(arrivals, 6);
  EXPECT_TRUE(coins.particles().empty());
}

TEST_F(ParticlesTest, ParticlesMoveWithTheirObjectUnlessTrailsIsSet) {
  for (const bool trails : {false, true}) {
    Particles& smoke = AddParticles(R"("bursts": [{"count": 1}], "angle": [90], "speed": [10], "lifetime": [2],
                               "gravity": {"y": -10}, "trails": )" +
                                    std::string(trails ? "true" : "false"));
    smoke.object().scale = {2, 2, 2};
    RunFrames(1, 0.05f);
    smoke.object().position = {7, 0, 0};
    RunFrames(20, 0.05f);
    const Particle& particle = smoke.particles().at(0);
    EXPECT_FLOAT_EQ(particle.position.x, trails ? 0 : 7);
    // After a second, the speed has moved the particle up by 10 units, and gravity down by 5. The scale of 2 doubles
    // both distances.
    EXPECT_NEAR(particle.position.y, 20 - 10, 1);
    EXPECT_NEAR(particle.relative_age(), 0.5, 1e-3);
  }

  Particles& shot = AddParticles(R"("speed": [0], "playWhenShown": false)");
  shot.object().position = {7, 0, 0};  // the particle starts here, and must not move by this distance again
  shot.Emit(1);
  RunFrames(1, 0.05f);
  EXPECT_FLOAT_EQ(shot.particles().at(0).position.x, 7);
}
