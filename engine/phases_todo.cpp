#include "engine/phases.h"
namespace engine {
void RunInput() {}
void RunAnimations() {}
void RunLayout() {}
void RunDrawing() {}
}  // namespace engine
