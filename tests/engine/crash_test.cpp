#include "engine/crash.h"

#include <gtest/gtest.h>
#include <signal.h>

[[clang::optnone]] static void GoWrong() { raise(SIGSEGV); }

// Under a sanitizer, the sanitizer's own report names the place.
TEST(CrashDeathTest, ACrashPrintsFunctionAndLine) {
  const auto crash = [] {
    engine::InstallCrashHandler();
    GoWrong();
  };
  EXPECT_DEATH(crash(), "GoWrong.*crash_test.cpp:6");
}
