#include "battle_view/step_gauge.h"

#include "engine/format.h"
#include "tests/support.h"

using tests::RunFrames;

namespace {

struct StepGaugeTest : testing::Test {
  const tests::Scene scene{R"({"name": "Boss", "components": {"StepGauge": {"OneStepValue": 1000}}})"};
  StepGauge& gauge = *scene->Get<StepGauge>();

  // Returns what the gauge shows:
  // - "0.5 x 3" if three bars are left, and the top one is half full
  // - "0.6 600/2500" if only one bar is left, with 600 of the boss's 2500 life points
  std::string Shown() const {
    return engine::Format(
        "{0:0.0} {1}{2}", static_cast<float>(*gauge.Gauge->fill), *gauge.GaugeText->text, *gauge.GaugeValueText->text);
  }
};

TEST_F(StepGaugeTest, ShowsTheTopBarAndTheNumberOfBars) {
  gauge.InitializeGauge(2500);
  EXPECT_EQ(Shown(), "0.5 x 3");
  const struct {
    int change;
    const char* shown;
  } cases[] = {{-700, "0.8 x 2"}, {-800, "1.0 1000/2500"}, {-400, "0.6 600/2500"}, {+900, "0.5 x 2"},
      {+9000, "0.5 x 3"}, {-2500, "0.0 0/2500"}, {+1000, "1.0 1000/2500"}};
  for (const auto& [change, shown] : cases) {
    gauge.RefreshGauge(change);
    RunFrames(40);
    EXPECT_EQ(Shown(), shown) << change;
  }
  gauge.SetCharacterDieProcess();
  gauge.RefreshGauge(+500);
  EXPECT_EQ(Shown(), "0.0 0/2500");
}

TEST_F(StepGaugeTest, TheBreakStateBeginsWhenTheBossHasLostHalfOfItsLife) {
  gauge.InitializeGauge(2000);
  gauge.RefreshGauge(-999);
  RunFrames(10);
  EXPECT_FALSE(gauge.IsBreakeState);
  gauge.RefreshGauge(-1);
  RunFrames(10);
  EXPECT_TRUE(gauge.IsBreakeState);
}

}  // namespace
