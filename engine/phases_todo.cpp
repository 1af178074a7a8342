#include "engine/phases.h"
namespace engine {
void RunAnimations() {}
void RunLayout() {}
void RunDrawing() {}
}  // namespace engine
