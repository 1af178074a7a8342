#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/crash.h"
#include "engine/device.h"
#include "engine/preferences.h"
#include "tests/content.h"
#include "tests/support.h"

namespace {

// A fault that the engine caught fails the test in which it happened, unless the test expects it.
class FaultListener : public testing::EmptyTestEventListener {
  // A test that hangs ends the program, which tells where it was. No other lasts so long, whatever else the machine
  // does.
  static constexpr unsigned Longest = 1800;  // seconds

  void OnTestStart(const testing::TestInfo&) override {
    alarm(Longest);
    engine::reported.Clear(), engine::reported.Add({[](std::string fault) { tests::Faulted(fault); }});
  }
  void OnTestEnd(const testing::TestInfo&) override {
    tests::EndGame();
    engine::Device::notch = engine::Device::bar = 0;  // not with the game, which may start again on it
    engine::Device::SetScreen({1080, 1920});
    engine::Device::SetUnixTime(0);  // it is today again
    engine::Preferences::DeleteAll();
    tests::CheckFaults();
  }
};

}  // namespace

int main(int argc, char** argv) {
  engine::TellOfCrashes();
  testing::InitGoogleTest(&argc, argv);
  testing::UnitTest::GetInstance()->listeners().Append(new FaultListener);
  const tests::Folder device;  // each run has its own
  engine::Device::data_folder = device.At("data");
  const int result = RUN_ALL_TESTS();
  engine::Preferences::Save();
  return result;
}
