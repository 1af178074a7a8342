#pragma once

namespace engine {

// From now on, a program that crashes first tells where it was, on the error output.
void TellOfCrashes();

}  // namespace engine
