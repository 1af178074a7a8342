#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/crash.h"
#include "engine/device.h"
#include "engine/preferences.h"
#include "tests/content.h"
#include "tests/date.h"
#include "tests/support.h"

namespace {

// Fails a test in which the engine caught a fault, unless the test expects it.
class FaultListener : public testing::EmptyTestEventListener {
  // A test that still runs after this time is stuck: even on a busy machine, all tests are much faster. The alarm then
  // ends the program, which prints where it was.
  static constexpr unsigned Longest = 1800;  // seconds

  void OnTestStart(const testing::TestInfo&) override {
    alarm(Longest);
    engine::Device::SetUnixTime(tests::Date);
    engine::reported.Clear();
    engine::reported.Add({[](std::string fault) { tests::ReportFault(fault); }});
  }
  void OnTestEnd(const testing::TestInfo&) override {
    tests::EndGame();
    engine::Device::notch = engine::Device::bottom_bar = 0;  // not in EndGame, which also stands for a restart
    engine::Device::SetScreen({1080, 1920});
    engine::Preferences::DeleteAll();
    tests::CheckFaults();
  }
};

}  // namespace

int main(int argc, char** argv) {
  engine::InstallCrashHandler();
  testing::InitGoogleTest(&argc, argv);
  testing::UnitTest::GetInstance()->listeners().Append(new FaultListener);
  const tests::Folder device;  // so that runs at the same time share no data
  engine::Device::data_folder = device.At("data");
  const int result = RUN_ALL_TESTS();
  engine::Preferences::Save();
  return result;
}
