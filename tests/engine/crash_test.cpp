#include "engine/crash.h"

#include <gtest/gtest.h>
#include <signal.h>

[[clang::optnone]] static void GoWrong() { raise(SIGSEGV); }

// The sanitizers, which tell it in their own way, do so as well.
TEST(CrashDeathTest, TheProgramTellsWhereItWas) {
  const auto crash = [] { engine::TellOfCrashes(), GoWrong(); };
  EXPECT_DEATH(crash(), "GoWrong.*crash_test.cpp:6");
}
