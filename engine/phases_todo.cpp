#include "engine/phases.h"
namespace engine {
void RunInput() {}
void RunMotions() {}
void RunAnimations() {}
void RunLayout() {}
void RunDrawing() {}
}  // namespace engine
