#include "app/veltrane_app.h"
#include "battle/object_pool_manager.h"
#include "battle_view/battle_figure.h"
#include "core/sound_manager.h"
#include "engine/animator.h"
#include "engine/scenes.h"
#include "tables/character_tables.h"
#include "tests/content.h"
#include "tests/support.h"

static bool IsVisible(const std::string& effect) {
  const auto& objects = ObjectPoolManager::Instance().DicEffectPool[effect]->ObjList;
  return std::ranges::any_of(objects, [](const Ref<ManagedPrefab>& object) { return object->object().active(); });
}

TEST(Figures, HaveAllAnimationsAndEffectsThatABattleUses) {
  const tests::PackedContent content;
  ASSERT_EQ(VeltraneApp::Instance().TableLoad(), "");
  const struct {
    const char *trigger, *state;
  } cases[] = {{"FOLLOW", "FOLLOW"}, {"ATTACK", "ATTACK_1"}, {"SPECIAL_ATTACK", "SPECIAL_ATTACK"}, {"SKILL", "SKILL"},
      {"JUMP", "JUMP"}, {"HIT", "HIT"}, {"IDLE", "IDLE"}, {"WIN", "WIN"}, {"DIE", "DIE"}};
  engine::Scenes::Load("scene_empty");
  Sounds().InitSoundManager();
  ObjectPoolManager& pools = ObjectPoolManager::Instance();
  const tests::Scene scene;
  for (const auto& row : TBL::CHARACTERCOMMONDATA_TABLE::RowsRef()) {
    const engine::AssetRef found = engine::FindAsset(row->PrefabPath, engine::AssetKind::Template);
    ASSERT_TRUE(found) << row->PrefabPath;
    SceneObject& unit = found->AsTemplate().Instantiate(*scene);
    auto& animator = *unit.GetInChildren<Animator>();
    auto& character = *unit.Get<BattleFigure>();
    character.PreLoad();
    pools.PreLoadEnd();
    for (const auto& [_, effect] : character.DicEffectName) EXPECT_TRUE(pools.DicEffectPool.contains(effect)) << effect;
    for (const auto& [_, effect] : character.DicActiveName) EXPECT_TRUE(pools.DicEffectPool.contains(effect)) << effect;
    // The animations of attacks show the hit or the shot at 0.45 s. At the figure's speed, this must be the moment in
    // which it happens in the fight, give or take a frame.
    const float blow_time = 0.45f / animator.states.Find("ATTACK_1")->speed;
    EXPECT_NEAR(blow_time, row->AttackTime, 1 / 60.f) << row->PrefabPath;
    tests::RunFrames(2);
    for (const auto& [trigger, state] : cases) {
      animator.SetTrigger(trigger);
      tests::RunFrames(3);
      EXPECT_EQ(animator.state(), state) << row->PrefabPath;
    }
    EXPECT_TRUE(IsVisible(character.DeathEffect_Name)) << row->PrefabPath;
    unit.Destroy();
  }
  pools.ClearManager();
}
