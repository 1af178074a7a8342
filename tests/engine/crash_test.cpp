#include "engine/crash.h"

#include <gtest/gtest.h>
#include <signal.h>

[[clang::optnone]] static void GoWrong() { raise(SIGSEGV); }

// Under a sanitizer, the sanitizer prints its own report, which also names function and line.
TEST(CrashDeathTest, ACrashPrintsFunctionAndLine) {
  const auto crash = [] {
    engine::InstallCrashHandler();
    GoWrong();
  };
  EXPECT_DEATH(crash(), "GoWrong.*crash_test.cpp:6");
}
