#include "battle_view/effect_unit.h"

#include "battle/battle_character.h"
#include "battle/object_pool_manager.h"
#include "engine/scenes.h"
#include "tests/support.h"

struct PooledEffect : testing::Test {
  void SetUp() override { engine::Scenes::Load("scene_empty"); }

  // Takes an effect that lasts 2 seconds from its pool. The effect skips its first `t` seconds.
  static Ref<EffectUnit> TakeEffect(float t) {
    static auto spark = std::make_shared<engine::Asset>();
    spark->path = "Spark";
    spark->bytes = R"({"name": "Spark", "components": {"EffectUnit": {"EffectObjList": ["0", "1", "2"]},
      "Particles": {"duration": 2, "rate": 10}}, "children": [{"name": "0"}, {"name": "1"}, {"name": "2"}]})";
    return ObjectPoolManager::Instance().CreatePool(spark, false).GetObj(t).As<EffectUnit>();
  }
};

TEST_F(PooledEffect, ReturnsToThePoolAfterItsDuration) {
  // A frame takes 0.1 seconds.
  for (const auto& [t, frame_count] : {std::pair(0.f, 20), std::pair(0.5f, 15)}) {
    const Ref<EffectUnit> effect = TakeEffect(t);
    EXPECT_NEAR(effect->PS->time(), t, 1e-4f);
    tests::RunFrames(frame_count - 1);
    EXPECT_TRUE(effect->object().active());
    tests::RunFrames(2);
    EXPECT_FALSE(effect->object().active());
  }
}

TEST_F(PooledEffect, ShowsTheVariantForTheDistanceToTheTarget) {
  auto& unit = engine::Scenes::Active().AddChild("unit").Add<BattleCharacter>();
  auto& target = engine::Scenes::Active().AddChild("target").Add<BattleCharacter>();
  unit.Target = &target;
  const Ref<EffectUnit> effect = TakeEffect(0);
  // The effect's children 0, 1 and 2 are its variants for different distances. None of them is meant for a distance of
  // 7, so the previous variant stays visible.
  for (const auto& [distance, shown] : {std::pair(5.f, 2), std::pair(1.f, 0), std::pair(7.f, 0)}) {
    target.object().position = Vector3{distance, 0, 0};
    effect->SetCharacter(&unit, false);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(effect->object().Find(std::to_string(i))->active(), i == shown) << distance;
  }
}

TEST_F(PooledEffect, EmitsNoMoreParticlesAfterTheUnitsDeath) {
  auto& unit = engine::Scenes::Active().AddChild("unit").Add<BattleCharacter>();
  const Ref<EffectUnit> effect = TakeEffect(0);
  effect->SetCharacter(&unit, true);
  tests::RunFrames(5);
  const size_t count_before = effect->PS->particles().size();
  EXPECT_GT(count_before, 0);
  unit.Live = false;
  tests::RunFrames(1);
  const size_t count_at_death = effect->PS->particles().size();
  tests::RunFrames(3);
  EXPECT_LE(effect->PS->particles().size(), count_at_death);
  EXPECT_TRUE(effect->object().active()) << "the existing particles live on until their end";
}
