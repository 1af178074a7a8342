#include "engine/phases.h"
namespace engine {
void RunAnimations() {}
void RunDrawing() {}
}  // namespace engine
