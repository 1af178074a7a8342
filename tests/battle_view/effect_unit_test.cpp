#include "battle_view/effect_unit.h"

#include "battle/battle_character.h"
#include "battle/object_pool_manager.h"
#include "engine/scenes.h"
#include "tests/support.h"

struct PooledEffect : testing::Test {
  void SetUp() override { engine::Scenes::Load("scene_empty"); }

  static Ref<EffectUnit> Take(float late) {
    static auto spark = std::make_shared<engine::Asset>();
    spark->path = "Spark";
    spark->bytes = R"({"name": "Spark", "components": {"EffectUnit": {"EffectObjList": ["0", "1", "2"]},
      "Particles": {"duration": 2, "rate": 10}}, "children": [{"name": "0"}, {"name": "1"}, {"name": "2"}]})";
    return ObjectPoolManager::Instance().CreatePool(spark, false).GetObj(late).As<EffectUnit>();
  }
};

TEST_F(PooledEffect, ReturnWhenTheirParticlesAreThrough) {
  for (const auto& [late, frames] : {std::pair(0.f, 20), std::pair(0.5f, 10)}) {
    const Ref<EffectUnit> effect = Take(late);
    EXPECT_NEAR(effect->PS->time(), late, 1e-4f);
    tests::Frames(frames - 1);
    EXPECT_TRUE(effect->object().active());
    tests::Frames(2);
    EXPECT_FALSE(effect->object().active());
  }
}

TEST_F(PooledEffect, ReachAsFarAsTheTargetIs) {
  auto& unit = engine::Scenes::Active().AddChild("unit").Add<BattleCharacter>();
  auto& target = engine::Scenes::Active().AddChild("target").Add<BattleCharacter>();
  unit.Target = &target;
  const Ref<EffectUnit> effect = Take(0);
  for (const auto& [distance, shown] : {std::pair(5.f, 2), std::pair(1.f, 0), std::pair(7.f, 0)}) {
    target.object().position = Vector3{distance, 0, 0};
    effect->SetCharacter(&unit, false);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(effect->object().Find(std::to_string(i))->active(), i == shown) << distance;
  }
}

TEST_F(PooledEffect, FadeWhenTheirUnitCannotGoOn) {
  auto& unit = engine::Scenes::Active().AddChild("unit").Add<BattleCharacter>();
  const Ref<EffectUnit> effect = Take(0);
  effect->SetCharacter(&unit, true);
  tests::Frames(5);
  const size_t before = effect->PS->live().size();
  EXPECT_GT(before, 0);
  unit.Live = false;
  tests::Frames(1);
  const size_t then = effect->PS->live().size();
  tests::Frames(3);
  EXPECT_LE(effect->PS->live().size(), then);
  EXPECT_TRUE(effect->object().active()) << "those that fly may end their lives";
}
