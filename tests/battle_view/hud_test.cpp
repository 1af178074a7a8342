#include "battle_view/hud.h"

#include "battle/battle_character.h"
#include "tests/content.h"
#include "tests/support.h"

struct Bar : testing::Test {
  tests::PackedContent content;
  tests::Scene scene{R"({"name": "screen", "components": {"Canvas": {}}})"};
  HUD& bar = *engine::FindAsset("UI/HUD", engine::AssetKind::Template)->AsTemplate().Instantiate(*scene).Get<HUD>();
  void SetUp() override { bar.HP_Type(AllianceType::Mine); }
};

TEST_F(Bar, ShowsHealthAndShieldAsFractionsOfTheSumOfTheirMaxima) {
  const struct {
    int health, shield;
    float health_end, shield_end, lost_health_end;  // where these parts of the bar end, as fractions of its length
  } cases[] = {
      {1000, 0, 1, 1, 1},
      {500, 0, 0.5f, 0.5f, 1},  // the part for the lost health still reaches the end of the bar, and shrinks later
      {700, 300, 700 / 1300.f, 1000 / 1300.f, 1},
      {700, 100, 700 / 1300.f, 800 / 1300.f, 1},  // a full bar still means 1300, until the shield is used up
      {700, 0, 0.7f, 0.7f, 1},
      {0, 0, 0, 0, 1},
  };
  for (const auto& [health, shield, health_end, shield_end, lost_health_end] : cases) {
    bar.SetHP(health, 1000, shield);
    EXPECT_FLOAT_EQ(bar.CurrentHPImage->fill, health_end) << health;
    EXPECT_FLOAT_EQ(bar.HP_ShieldImage->fill, shield_end) << health;
    EXPECT_FLOAT_EQ(bar.HP_DamageImage->fill, lost_health_end) << health;
  }
}

// Setrule places up to 100 tick marks on the health bar. At first, there is one for every 400 health. From 10000 health
// on, the interval is 600 or more. If a later call has less than 10000 health, it keeps the previous interval.
TEST_F(Bar, HasTickMarksAtRegularAmountsOfHealth) {
  const struct {
    float health;
    int tick_count, interval;
  } cases[] = {{1000, 2, 400}, {300, 0, 400}, {15000, 24, 600}, {9000, 14, 600}, {45000, 44, 1000}, {2e9f, 100, 1000}};
  const float width = bar.CurrentHPImage->object().rectangle()->rect().width;
  for (const auto& [health, tick_count, interval] : cases) {
    bar.Setrule(health);
    EXPECT_EQ(bar.RuleIndex, interval);
    EXPECT_EQ(
        std::ranges::count_if(bar.ruleList, [](const auto& tick) { return tick->object().active(); }), tick_count);
    if (tick_count) EXPECT_NEAR(bar.ruleList[0]->object().position->x, width * (interval / health - 0.5f), 0.01f);
  }
}
