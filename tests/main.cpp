#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/crash.h"
#include "engine/device.h"
#include "engine/preferences.h"
#include "tests/content.h"
#include "tests/date.h"
#include "tests/support.h"

namespace {

// Sets the same date before each test, and resets the program and the simulated device after it. A test fails if the
// engine has reported an error that the test did not expect.
class TestIsolation : public testing::EmptyTestEventListener {
  // If a test takes longer than this, an alarm ends the program with a stack trace.
  static constexpr unsigned TimeLimit = 1800;  // seconds

  void OnTestStart(const testing::TestInfo&) override {
    alarm(TimeLimit);
    engine::Device::SetUnixTime(tests::StartTime);
    engine::ErrorReported.Clear();
    engine::ErrorReported.Add({[](std::string fault) { tests::RecordFault(fault); }});
  }
  void OnTestEnd(const testing::TestInfo&) override {
    tests::ResetProgram();
    engine::Device::notch = engine::Device::bottom_bar = 0;
    engine::Device::SetScreen({1080, 1920});
    engine::Preferences::DeleteAll();
    tests::CheckFaults();
  }
};

}  // namespace

int main(int argc, char** argv) {
  engine::InstallCrashHandler();
  testing::InitGoogleTest(&argc, argv);
  testing::UnitTest::GetInstance()->listeners().Append(new TestIsolation);
  const tests::TemporaryFolder temporary_folder;  // test programs that run at the same time must not share their files
  engine::Device::data_folder = temporary_folder.At("data");
  return RUN_ALL_TESTS();
}
