#include "engine/crash.h"

#include <gtest/gtest.h>
#include <signal.h>

[[clang::optnone]] static void RaiseSegmentationFault() { raise(SIGSEGV); }

// In a build with a sanitizer, the sanitizer reports the crash in place of our handler. Its report also contains the
// function and the line, so the test passes there, too.
TEST(CrashDeathTest, ACrashPrintsFunctionAndLine) {
  const auto crash = [] {
    engine::InstallCrashHandler();
    RaiseSegmentationFault();
  };
  EXPECT_DEATH(crash(), "RaiseSegmentationFault.*crash_test.cpp:6");  // 6: the function's line in this file
}
