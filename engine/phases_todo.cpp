#include "engine/phases.h"
namespace engine {
void RunDrawing() {}
}  // namespace engine
