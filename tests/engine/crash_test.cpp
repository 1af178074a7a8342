#include "engine/crash.h"

#include <gtest/gtest.h>
#include <signal.h>

[[clang::optnone]] static void RaiseSegmentationFault() { raise(SIGSEGV); }

// In a build with a sanitizer, this tests the sanitizer's own report, which also names function and line.
TEST(CrashDeathTest, ACrashPrintsFunctionAndLine) {
  const auto crash = [] {
    engine::InstallCrashHandler();
    RaiseSegmentationFault();
  };
  EXPECT_DEATH(crash(), "RaiseSegmentationFault.*crash_test.cpp:6");  // 6: the function's line in this file
}
