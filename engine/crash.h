#pragma once

namespace engine {

// From now on, a crash prints its stack trace to the error output.
void InstallCrashHandler();

}  // namespace engine
