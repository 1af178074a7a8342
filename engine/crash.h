#pragma once

namespace engine {

// After this call, a crash of the program prints a stack trace to the error output.
void InstallCrashHandler();

}  // namespace engine
