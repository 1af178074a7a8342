#pragma once

namespace engine {

// After this call, a crash prints a stack trace to standard error.
void InstallCrashHandler();

}  // namespace engine
