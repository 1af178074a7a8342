#include "app/veltrane_app.h"
#include "engine/animator.h"
#include "tables/character_tables.h"
#include "tests/content.h"
#include "tests/support.h"

// What figures ask for as they die.
struct DeathWatch : Component {
  int deaths = 0;
  void DeathEffect() { ++deaths; }
};
COMPONENT(DeathWatch, Component) { CALLS(DeathEffect) }

TEST(Figures, DoAllThatABattleAsksOfThem) {
  const tests::PackedContent content;
  ASSERT_EQ(VeltraneApp::Instance().TableLoad(), "");
  const struct {
    const char *trigger, *state;
  } cases[] = {{"FOLLOW", "FOLLOW"}, {"ATTACK", "ATTACK_1"}, {"SPECIAL_ATTACK", "SPECIAL_ATTACK"}, {"SKILL", "SKILL"},
      {"JUMP", "JUMP"}, {"HIT", "HIT"}, {"IDLE", "IDLE"}, {"WIN", "WIN"}, {"DIE", "DIE"}};
  const tests::Scene scene;
  const auto& watch = scene->Add<DeathWatch>();
  for (const auto& row : TBL::CHARACTERCOMMONDATA_TABLE::RowsRef()) {
    const engine::AssetRef found = engine::FindAsset(row->PrefabPath, engine::AssetKind::Template);
    ASSERT_TRUE(found) << row->PrefabPath;
    SceneObject& unit = found->AsTemplate().Instantiate(*scene);
    auto& animator = *unit.GetInChildren<Animator>();
    tests::Frames(2);
    for (const auto& [trigger, state] : cases) {
      animator.SetTrigger(trigger);
      tests::Frames(3);
      EXPECT_EQ(animator.state(), state) << row->PrefabPath;
    }
    unit.Destroy();
  }
  EXPECT_EQ(watch.deaths, TBL::CHARACTERCOMMONDATA_TABLE::RowsRef().size());
}
